/*
 * Takes the entity's tag out of a reference, so that no pointer to the reference is kept.
 */
#include "sheetmetal/SectionClusterData.h"

#include "interaction/Reference.h"

namespace VOVERAD019 {

SectionClusterData::SectionClusterData(Section* section, Instance* cutInstance, const Reference* reference)
    : section_(section), cutInstance_(cutInstance), entity_(reference->GetEntityTag()) {}

}  // namespace VOVERAD019
