#pragma once

namespace VOVERAD019 {

class Interaction;

// One call of the host. All that it has changed goes back unless it ends well, and it ends well only when every
// question that it has built on was answered. A staged edit has marks of its own, by which its steps go back
// themselves.
class HostCall {
 public:
  HostCall(bool changesBodies, bool changesObjects);
  ~HostCall();
  HostCall(const HostCall&) = delete;
  HostCall& operator=(const HostCall&) = delete;
  void End(bool isRefusedByEntry);  // throws when the call cannot stand

  // That with the tag, null for none. What the last call about it had no memory for, to take itself back or to end a
  // roll, is done first; throws when there is none yet.
  static Interaction* FindInteraction(int tag);
  // For the frame of an entry: what the call is about, and what has become of that.
  static void Concerns(Interaction* interaction);
  static void Forget(const Interaction* interaction);  // it has ended

 private:
  bool hasEnded_ = false;
};

}  // namespace VOVERAD019
