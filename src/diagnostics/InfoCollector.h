#pragma once

namespace VOVERAD019 {

// Where an interaction's calls spend their time.
class InfoCollector {
 public:
  InfoCollector();
  ~InfoCollector();
};

}  // namespace VOVERAD019
