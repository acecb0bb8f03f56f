#pragma once

namespace VOVERAD019 {

class Interaction;
class Reference;

// Others work on the same bodies: an interaction that undoes its edit, or a host that rolls or cleans the model, takes
// away the groups that anchor references which came in between. Where the entity lives, the anchor is written anew.
void RenewLostAnchor(Reference& reference);
void RenewLostAnchors(const Interaction& interaction);

}  // namespace VOVERAD019
