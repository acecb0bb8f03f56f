/*
 * Gives the tests an object that adds nothing to SerializableObject but a constructor with an
 * optional text and the copying through Clone.
 */
#pragma once

#include "host/Enums.h"
#include "interaction/base/SerializableObject.h"

// The smallest persistent object.
class Note : public VOVERAD019::SerializableObject {
 public:
  explicit Note(VOVERAD019::Interaction* interaction, const char* text = nullptr)
      : SerializableObject(interaction, QOR::ObjectTypeFeature) {
    NotifyCreated();
    if (text) SetApplicationString(text);
  }

  // The copy starts without an interaction, so the constructor has to accept null.
  VOVERAD019::RollableReference Clone() const override { return FillCopy(new Note(nullptr)); }
};
