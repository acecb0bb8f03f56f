#pragma once

#include "constraints/qs3x.h"
#include "solver/dimsys/DimSysRecords.h"
#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class GeometryBase;

// Between the constraint model's words and the library's. Most enumerations have the same numbers on both sides.
class DimSys3DUtils {
 public:
  template <class To, class From>
  static To Same(From value) {
    return To(static_cast<int>(value));
  }

  // False, and distance, for a type that the library does not know.
  static bool DimSysTypeToQS3XType(DimSysDType type, QS3X160000::QS3X_QSN3_d_type& libraryType);
  static DimSysDType DimSysTypeFromQS3XType(QS3X160000::QS3X_QSN3_d_type type);
  static int GetDTypeGeometryCount(QS3X160000::QS3X_QSN3_d_type type);
  static QS3X160000::QS3X_VRM_rule_type DimSysTypeToQS3XType(DimSysRuleType type);
  static QS3X160000::QS3X_QSN3_drag_transformation DimSysTypeToQS3XType(DimSysDragTransformation type);
  static DimSysAbortCode DimSysTypeFromQS3XType(QS3X160000::QS3X_VRM_abort_code code);

  static QS3X160000::QS3X_VRM_rule_data DimSysTypeToQS3XType(const DimSysRuleData& rule);
  static DimSysPieceData DimSysTypeFromQS3XType(const QS3X160000::QS3X_QSN3_piece_data& piece);
  static DimSysVersionInfo DimSysTypeFromQS3XType(const QS3X160000::QS3X_QSN3_version_info& version);
  static JXMFoundRelationship DimSysTypeFromQS3XType(const QS3X160000::QS3X_JXM_dnode_data_s& found);
  // False when a geometry is not in the library.
  static bool DimSysTypeToQS3XType(const JXMRelationship& relationship, QS3X160000::QS3X_JXM_dnode_data_s& request);

  // The library knows every node by its Node.
  static void* ToApplication(Node* node) { return node; }
  static Node* ToNode(void* application) { return static_cast<Node*>(application); }

  // Null for a null node.
  template <class Handle>
  static Handle* HandleOf(const Node* node) {
    return node ? static_cast<Handle*>(node->GetQuaSenNode()) : nullptr;
  }

 private:
  static void SetTorusHalfSpaces(const JXMRelationship& relationship, QS3X160000::QS3X_JXM_dnode_data_s& request);
};

}  // namespace VOVERAD019
