#pragma once

#include <map>
#include <string>
#include <vector>

#include "host/Enums.h"

namespace QOR {
class ReplayPartitionPairArray;
}

namespace VOVERAD019 {

class Interaction;
class SerializableObject;
class SnapshotXMLIO;
enum class SnapshotXMLErrorCode : int;

// The bodies of one element of a snapshot, or the name of the part file that holds them.
struct SnapshotPartData {
  bool DoIO(QOR::Version version, SnapshotXMLIO& io, const QOR::ReplayPartitionPairArray* partitions);
  int ChoosePartition();  // where its bodies go

  int id = 0;
  std::string name;           // empty: the body stands in the element
  bool newPartition = false;  // its bodies get a partition of their own
  int partition = 0;          // that one, once it is made
  std::vector<int> bodies;
  bool isVirtualGeomPart = false;  // free geometry in place of a body
};

// Writes one interaction into a snapshot, with its bodies, options and objects, and makes it again from there. Reading
// leaves the kernel session with the settings of the snapshot, and a partition of its own current; one that fails
// leaves no interaction, no body and no partition.
class XMLData {
 public:
  // Null when the file can't be read. Journals of the host are read as well.
  Interaction* CreateInteractionFromFile(QOR::Version version, const std::string& path);
  void CreateInteractionsFromFile(QOR::Version version, const std::string& path,
                                  std::vector<Interaction*>& interactions);
  // The tag is the one that the file names the interaction by.
  Interaction* CreateInteractionFromXML(QOR::Version version, SnapshotXMLIO& io, bool entersInteraction,
                                        QOR::ReplayPartitionPairArray* partitions, int* tag);
  bool SaveToFile(Interaction* interaction, const std::string& path);
  bool SaveToXML(Interaction* interaction, SnapshotXMLIO& io);

  // By the ids of objects and parts; 0 is the document.
  bool ErrorsExist() const { return !errors_.empty(); }
  const std::map<int, SnapshotXMLErrorCode>& GetErrors() const { return errors_; }

 private:
  bool LoadFile(SnapshotXMLIO& io, const std::string& path, bool& isJournal);
  void LoadPart(QOR::Version version, SnapshotPartData& part);
  bool ReadContents(Interaction& interaction, SnapshotXMLIO& io, const QOR::ReplayPartitionPairArray* partitions);
  bool ReadParts(Interaction& interaction, SnapshotXMLIO& io, const QOR::ReplayPartitionPairArray* partitions,
                 std::vector<int>& carriers);
  static void DeleteReceived(QOR::Version version, int tag);
  static bool ReadObjects(Interaction& interaction, SnapshotXMLIO& io);
  static bool WritePart(QOR::Version version, SnapshotXMLIO& io, int tag, bool isFreeGeometry);
  static bool WriteParts(Interaction& interaction, SnapshotXMLIO& io);
  static bool WriteObjects(Interaction& interaction, SnapshotXMLIO& io);
  // Mirrors may be made of mirrors, which must then be read first.
  static void SortMirrors(std::vector<SerializableObject*>& mirrors);
  // Journals of the host. [XMLDataJournal.cpp]
  Interaction* CreateInteractionFromJournal(QOR::Version version, SnapshotXMLIO& io);
  void CreateInteractionsFromJournal(QOR::Version version, SnapshotXMLIO& io, std::vector<Interaction*>& interactions);

  std::map<int, SnapshotXMLErrorCode> errors_;
  std::vector<int> madePartitions_;  // by the present read
  std::vector<int> received_;        // by the present read: bodies and free geometry
  std::string directory_;            // of the snapshot; its part files lie beside it
};

}  // namespace VOVERAD019
