#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

namespace VOVERAD019 {

// To each face those that go with it in a face change. A group that many faces share is kept once.
class FaceGroups {
 public:
  void AddFaceGroupMember(int face, int other) { AddFaceGroupMembers({face}, {other}); }
  // All of the others go with each of the faces.
  void AddFaceGroupMembers(const std::vector<int>& faces, const std::vector<int>& others) {
    const auto group = std::make_shared<const std::vector<int>>(others);
    for (const int face : faces) groups_[face].push_back(group);
  }
  void AddMutualFaceGroup(const std::vector<int>& faces) { AddFaceGroupMembers(faces, faces); }

  std::set<int> GetMembers(int face) const {
    std::set<int> members;
    const auto groups = groups_.find(face);
    if (groups == groups_.end()) return members;
    for (const auto& group : groups->second) members.insert(group->begin(), group->end());
    return members;
  }

 private:
  std::map<int, std::vector<std::shared_ptr<const std::vector<int>>>> groups_;
};

}  // namespace VOVERAD019
