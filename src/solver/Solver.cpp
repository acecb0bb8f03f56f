/*
 * Sets up and takes down the 3D dimension system and the parts that work on it, chooses the
 * journal, and answers which entity replaces another. The constructor makes the dimension system
 * first, since the extension is attached to it, and then the parts, each of which gets this
 * solver. The destructor undoes the links before the members go.
 */
#include "solver/Solver.h"

#include "common/StringHelpers.h"
#include "configure/ConfigureEmulationRecord.h"
#include "configure/ConfigureManagerBase.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "os/System.h"
#include "solver/BodyStar.h"
#include "solver/EntityGroup.h"
#include "solver/GeometrySubtypeConstruction.h"
#include "solver/OffsetConstruction.h"
#include "solver/SameProjectionGeometrySolverConstruction.h"
#include "solver/SolverDimSysExtension.h"
#include "solver/SolverDimension.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/SolverRelation.h"
#include "solver/SolverRigidFeature.h"
#include "solver/SolverSlotdog.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/EquationCoefficient.h"
#include "solver/patterns/SolverPatterns.h"
#include "solver/rules/SolverRules.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "update/bodies/ReplacementLookup.h"

namespace VOVERAD019 {

Solver::Solver(Interaction* interaction, std::FILE* journal, bool isTemporary, int behaviourVersion)
    : interaction_(interaction) {
  // A journal from the caller leaves ownJournal_ null, so the destructor does not close it. A
  // failed open gives null too, the same as no journalling.
  if (!journal && !isTemporary && QOR::StaticData::GetQuaSenJournalling()) journal = ownJournal_ = OpenJournal();
  dimSys_ = DimSys::CreateDimSys3D(behaviourVersion, journal);
  if (!QOR::StaticData::GetCollectTestAttributeData2DMode()) Interaction::InsertTestAttribute("Uses3DQSN", true);
  dimSysExtension_ = std::make_unique<SolverDimSysExtension>(*this);
  dimSys_->SetUserExtension(dimSysExtension_.get());
  sheetmetal_ = std::make_unique<SolverSheetmetal>(*this);
  patterns_ = std::make_unique<SolverPatterns>(*this);
  rules_ = std::make_unique<SolverRules>(*this);
}

// What the members hold refers to nodes: the dimension system goes last.
Solver::~Solver() {
  if (configureManager_) configureManager_->SolverDestroyed();
  // Members are destroyed in reverse order, the extension before the dimension system, which would
  // otherwise keep a dangling pointer to it.
  dimSys_->SetUserExtension(nullptr);
  if (!ownJournal_) return;
  // Comes before fclose, because the dimension system was given this stream.
  dimSys_->CloseJournal();
  std::fclose(ownJournal_);
}

// Each solver writes a file of its own.
std::FILE* Solver::OpenJournal() {
  const int index = QOR::StaticData::GetQuaSenJournalIndex();
  // Counted up before the open, so a failed open uses up its number too. Index 7 gives
  // Quasen_0007.jou, and the next solver gets 8.
  QOR::StaticData::SetQuaSenJournalIndex(index + 1);
  std::string file;
  FormatString(file, "%sQuasen_%04d.jou", QOR::StaticData::GetQuaSenJournalPrefix(), index);
  return std::fopen((QOR::StaticData::IsJournalling() ? file : GetTempFilePath(file)).c_str(), "w");
}

bool Solver::IsTemporarySolver() const { return false; }

// Takes ownership and destroys the previous lookup, so pointers from GetReplacementLookup do not
// survive this call. Null removes it.
void Solver::SetReplacementLookup(std::unique_ptr<ReplacementLookup> lookup) { replacementLookup_ = std::move(lookup); }

int Solver::GetReplacementEntity(int entity) const {
  return replacementLookup_ ? replacementLookup_->GetReplacement(entity) : 0;
}

}  // namespace VOVERAD019
