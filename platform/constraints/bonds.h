#pragma once

#include "constraints/system.h"

namespace QS3X160000 {

// Makes dimensions that let the application drive a set, or that hold relationships, and tells it of them.
class Bonds {
 public:
  explicit Bonds(System& system) : system_(system) {}

  // Each makes the driving dimensions last. False when nothing was made.
  bool AddTranslation(QS3X_g_node* set, const Vec& direction);
  bool AddPlanarTranslation(QS3X_g_node* set, const Vec& normal);
  bool AddRotation(QS3X_g_node* set, const Vec& point, const Vec& axis);
  bool AddGeneral(QS3X_g_node* set);
  bool Add(const QS3X_JXM_dnode_data_s& relationship);

  void Tell(const QS3X_JXM_frustum_functions& ask);  // of each dimension made since the last Forget
  void Forget() { made_.clear(); }

 private:
  struct Pair {
    QS3X_g_node* ground;
    QS3X_g_node* moving;
  };
  // The same shape twice: fixed in space, and as a member of the set.
  Pair AddPair(QS3X_g_node* set, QS3X_QSN3_g_type type, const Vec& point, const Vec& direction);
  QS3X_d_node* Make(QS3X_QSN3_d_type type, const std::vector<QS3X_g_node*>& ends, const OwnDimension& own = {});
  void Hold(const Pair& pair) { Make(QS3X_QSN3_d_type::Coincident, {pair.ground, pair.moving}); }
  void Drive(const Pair& pair);
  QS3X_g_node* AddStandIn(const Shape& shape);
  bool AddCoplanar(QS3X_g_node* a, QS3X_g_node* b);
  QS3X_g_node* AxisOf(QS3X_g_node* node);
  QS3X_g_node* PartInPlane(QS3X_g_node* node, const Vec& normal);
  bool AddCommonPlane(QS3X_g_node* a, QS3X_g_node* b, QS3X_g_node* upright);

  System& system_;
  std::vector<QS3X_d_node*> made_;
};

}  // namespace QS3X160000
