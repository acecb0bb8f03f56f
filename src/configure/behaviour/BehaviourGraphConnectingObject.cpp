/*
 * Keeps the state of one search for an object of the graph. ResetSearch must run first;
 * GetConnectedNodes then marks a node as followed and leaves it to the derived FollowFrom where
 * that leads and how much deeper. IsCompleted judges the followed nodes by the completion mode,
 * and RecordNodeDepth keeps the least depth.
 */
#include "configure/behaviour/BehaviourGraphConnectingObject.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/base/Object.h"

namespace VOVERAD019 {

void BehaviourGraphConnectingObject::Register(const Nodes& nodes) {
  for (BehaviourNode* const node : nodes) node->AddOwningObject(*this);
}

void BehaviourGraphConnectingObject::ResetSearch() {
  // Counted only here, so a node added during a search changes the count at the next reset.
  if (completion_ == CompletedBy::All) nodeCount_ = GetNodes().size();
  followed_.clear();
  depth_.reset();
}

bool BehaviourGraphConnectingObject::IsCompleted() const {
  return completion_ == CompletedBy::Any ? !followed_.empty() : followed_.size() == nodeCount_;
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphConnectingObject::GetConnectedNodes(
    BehaviourNode& from) {
  followed_.insert(&from);
  return FollowFrom(from);
}

void BehaviourGraphConnectingObject::RecordNodeDepth(int depth) {
  // Negative depths are ignored. Recording 5, then 3, then 4 leaves 3.
  if (depth >= 0) depth_ = std::min(depth_.value_or(depth), depth);
}

std::string BehaviourGraphConnectingObject::GetIdentifierText(const RefDefPair& pair) {
  return std::to_string(BXUtils().EntityGetIdentifier(pair.entity));
}

std::string BehaviourGraphConnectingObject::GetObjectText(const Object& object, const std::string& type) {
  const char* const text = object.GetApplicationString();
  return "(" + std::to_string(object.GetId()) + ") " + type + (text ? std::string(" ") + text : "");
}

void BehaviourGraphConnectingObject::AddSteps(const Nodes& nodes, const BehaviourNode& from, int increment,
                                              std::vector<Step>& steps) {
  for (BehaviourNode* const node : nodes) {
    if (node != &from) steps.push_back({node, increment});
  }
}

}  // namespace VOVERAD019
