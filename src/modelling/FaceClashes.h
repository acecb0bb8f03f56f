#pragma once

struct KYM_BODY_hollow_o_s;
struct KYM_FACE_change_o_s;

namespace VOVERAD019 {

class Interaction;
class QORBody;

// What the toolkit does where changed faces run into others: as the host has set it, and as it answers when asked.
void SetUpClashes(Interaction& interaction, const QORBody& body, KYM_FACE_change_o_s& options);
void SetUpClashes(Interaction& interaction, const QORBody& body, KYM_BODY_hollow_o_s& options);

}  // namespace VOVERAD019
