#pragma once

namespace VOVERAD019 {

class Instance;
class Section;

// One entity that a section has left of an instance.
class SectionClusterData {
 public:
  SectionClusterData() = default;
  SectionClusterData(Section* section, Instance* cutInstance, int entity)
      : section_(section), cutInstance_(cutInstance), entity_(entity) {}

  Section* GetSection() const { return section_; }
  Instance* GetCutInstance() const { return cutInstance_; }
  int GetEntity() const { return entity_; }

 private:
  Section* section_ = nullptr;
  Instance* cutInstance_ = nullptr;
  int entity_ = 0;
};

}  // namespace VOVERAD019
