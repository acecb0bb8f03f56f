#include "adaptors/kernel/BrentaSessionInfo.h"

#include "adaptors/kernel/BXUtils.h"
#include "kernel/bx.h"

namespace VOVERAD019 {
namespace {

bool AskSwitch(int (*question)(BX_LOGICAL_t*)) {
  BX_LOGICAL_t isOn = 0;
  question(&isOn);
  return BXUtils::FromKernelLogical(isOn);
}

}  // namespace

BrentaSessionInfo::BrentaSessionInfo() : threadFormat(BX_thread_per_processor_c) {}
BrentaSessionInfo::~BrentaSessionInfo() = default;

bool BrentaSessionInfo::ReadFromSession() {
  if (BX_SESSION_ask_precision(&precision) != BX::Error::Ok) return false;
  BX_SESSION_ask_angle_precision(&anglePrecision);
  BX_SESSION_smp_o_s smp;
  BX_SESSION_ask_smp(&smp);
  threadFormat = smp.format;
  threads = smp.threads;
  onSingleProcessor = BXUtils::FromKernelLogical(smp.onSingleProcessor);
  generalTopology = AskSwitch(BX_SESSION_ask_general_topology);
  checkArguments = AskSwitch(BX_SESSION_ask_check_arguments);
  sweptSpunSurfaces = AskSwitch(BX_SESSION_ask_swept_spun_surfs);
  checkSelfIntersection = AskSwitch(BX_SESSION_ask_check_self_int);
  for (const auto& [token, name] : SoftwareOptionNames())
    BX_SESSION_ask_software_option(token, &softwareOptions[token]);
  return isValid = true;
}

void BrentaSessionInfo::ApplyToSession() const {
  BX_SESSION_set_general_topology(BXUtils::ToKernelLogical(generalTopology));
  BX_SESSION_set_check_arguments(BXUtils::ToKernelLogical(checkArguments));
  BX_SESSION_set_swept_spun_surfs(BXUtils::ToKernelLogical(sweptSpunSurfaces));
  BX_SESSION_set_check_self_int(BXUtils::ToKernelLogical(checkSelfIntersection));
  BX_SESSION_smp_o_s smp;
  smp.format = threadFormat;
  smp.threads = threads;
  smp.onSingleProcessor = BXUtils::ToKernelLogical(onSingleProcessor);
  BX_SESSION_set_smp(&smp);
  BX_SESSION_set_precision(precision);
  BX_SESSION_set_angle_precision(anglePrecision);
  for (const auto& [token, value] : softwareOptions) BX_SESSION_set_software_option(token, value);
}

const BrentaSessionInfo::Names& BrentaSessionInfo::ThreadFormatNames() {
  static const Names names = {{BX_thread_disabled_c, "BX_thread_disabled_c"},
                              {BX_thread_per_processor_c, "BX_thread_per_processor_c"},
                              {BX_thread_absolute_c, "BX_thread_absolute_c"}};
  return names;
}

namespace {

// Options with names of their own, and those that are numbered within a release.
const struct {
  int token;
  const char* name;
} kNamedOptions[] = {
    {4201, "SURF_coincide"},      {4202, "old_isoclines"},      {4203, "old_blend_bounds"},
    {4204, "PLANE_exact_coi"},    {4205, "FACE_old_uvbox"},     {4206, "ENTITY_persist_alt"},
    {4207, "check_pre_v140"},     {4208, "SURF_old_min_radii"}, {4209, "check_pre_v141"},
    {4210, "old_helix"},          {4211, "boolean_pre_v141"},   {4212, "local_ops_pre_v132"},
    {4213, "point_int_pre_v132"}, {4214, "region_gt_pre_v150"}, {4215, "pre_v150_switch_1"},
    {4216, "pre_v150_switch_2"},  {4217, "check_transmit"},     {4218, "pre_v151_switch_1"},
    {4219, "pre_v150_switch_3"},  {4220, "pre_v160_switch_1"},  {4221, "pre_v170_switch_1"},
    {4222, "pre_v161_switch_1"},  {4223, "pre_v170_switch_2"},  {4224, "pre_v161_switch_2"},
    {4225, "pre_v180_switch_1"},  {4226, "pre_v161_switch_3"},  {4228, "pre_v170_switch_3"},
    {4229, "pre_v161_switch_4"},  {4230, "pre_v170_switch_4"},  {4231, "pre_v170_switch_5"},
    {4232, "pre_v171_switch_2"},
};
const struct {
  int first, last;
  const char* release;
  int firstSwitch;
} kNumberedOptions[] = {
    {4236, 4238, "pre_v180", 2},  {4250, 4258, "pre_v181", 1},  {4280, 4281, "pre_v161", 5},
    {4300, 4321, "pre_v191", 1},  {4401, 4405, "pre_v210", 1},  {4501, 4507, "pre_v221", 1},
    {4551, 4561, "pre_v230", 1},  {4601, 4608, "pre_v231", 1},  {4651, 4658, "pre_v240", 1},
    {4701, 4710, "pre_v241", 1},  {4750, 4766, "pre_v250", 0},  {4800, 4811, "pre_v251", 0},
    {4850, 4852, "pre_v260", 0},  {4854, 4861, "pre_v260", 4},  {4900, 4923, "pre_v261", 0},
    {4925, 4928, "pre_v261", 25}, {4951, 4951, "post_v260", 1}, {5000, 5019, "pre_v270", 0},
    {5022, 5024, "pre_v270", 22}, {5100, 5110, "pre_v271", 0},  {5112, 5114, "pre_v271", 12},
    {5150, 5164, "pre_v280", 0},  {5200, 5208, "pre_v281", 0},  {5250, 5250, "pre_v290", 0},
    {5300, 5300, "pre_v291", 0},
};

}  // namespace

const BrentaSessionInfo::Names& BrentaSessionInfo::SoftwareOptionNames() {
  static const Names names = [] {
    Names all;
    const auto add = [&all](int token, const std::string& name) {
      all.emplace_back(token, "BX_SESSION_" + name + "_c");
    };
    for (const auto& option : kNamedOptions) add(option.token, option.name);
    for (const auto& range : kNumberedOptions) {
      for (int token = range.first; token <= range.last; ++token) {
        add(token, std::string(range.release) + "_switch_" + std::to_string(range.firstSwitch + token - range.first));
      }
    }
    return all;
  }();
  return names;
}

}  // namespace VOVERAD019
