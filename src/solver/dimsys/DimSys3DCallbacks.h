#pragma once

#include "constraints/qs3x.h"

namespace VOVERAD019 {

// The library's questions that need more than a node's own values. Swept and free-form surfaces are read from the
// kernel; the functions about discontinuities answer what this library does not ask.
namespace callbacks {

QS3X160000::QS3X_VRM_add_supports_result add_supports_g(void* g);
QS3X160000::QS3X_g_node* bond_cannot_drive_gnode(void* d);

// Limits answer 0 for a periodic range. Outputs stay as they are when the kernel cannot answer.
int sweep_limits(double* start, double* end, void* g);
void sweep_evaluator(double position[3], double first[3], double second[3], void* g, double t);
void sweep_direction(double direction[3], void* g);
int sweep_n_discons(void* g);
void sweep_discon_values(void* g, double* values);
void sweep_discon_data(double position[3], double first[3], double second[3], void* g, int index, double t, int side);

void parametric_surface_limits(int* typeU, double* startU, double* endU, int* typeV, double* startV, double* endV,
                               void* g);
void parametric_surface_evaluator(double position[3], double u[3], double v[3], double uu[3], double uv[3],
                                  double vv[3], void* g, double parameterU, double parameterV);
void psurf_n_discons(void* g, int* countU, int* countV);
void psurf_discon_values(void* g, double* valuesU, double* valuesV);
void psurf_discon_data(double position[3], double u[3], double v[3], double uu[3], double uv[3], double vv[3], void* g,
                       int indexU, int indexV, double parameterU, double parameterV, int sideU, int sideV);

}  // namespace callbacks

// The same for test harnesses.
struct DimSys3DFrustumTest {
  static constexpr auto Test_add_supports_g = callbacks::add_supports_g;
  static constexpr auto Test_bond_cannot_drive_gnode = callbacks::bond_cannot_drive_gnode;
  static constexpr auto Test_parametric_surface_evaluator = callbacks::parametric_surface_evaluator;
  static constexpr auto Test_parametric_surface_limits = callbacks::parametric_surface_limits;
  static constexpr auto Test_psurf_discon_data = callbacks::psurf_discon_data;
  static constexpr auto Test_psurf_discon_values = callbacks::psurf_discon_values;
  static constexpr auto Test_psurf_n_discons = callbacks::psurf_n_discons;
  static constexpr auto Test_sweep_direction = callbacks::sweep_direction;
  static constexpr auto Test_sweep_discon_data = callbacks::sweep_discon_data;
  static constexpr auto Test_sweep_discon_values = callbacks::sweep_discon_values;
  static constexpr auto Test_sweep_evaluator = callbacks::sweep_evaluator;
  static constexpr auto Test_sweep_limits = callbacks::sweep_limits;
  static constexpr auto Test_sweep_n_discons = callbacks::sweep_n_discons;
};
}  // namespace VOVERAD019
