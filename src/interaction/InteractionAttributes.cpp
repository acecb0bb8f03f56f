#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/TestAttributeCollector.h"
#include "geometry/owned/CoordinateSystem.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

// Definitions go into part files: names, classes and fields are a format. The numbers are the kernel's.
const AttributeDefinition kProfileEntity = {
    "VARNEXA/QOR_PROFILE_ENTITY", 5806, {5002, 5001}, {{"QORProfileEntityMarker", 5901}}};
const AttributeDefinition kNonMergeableVertex = {"VARNEXA/QOR_NON_MERGEABLE_VERTEX", 5801, {5001}, {}};

void FindOrMake(BXUtils& kernel, int& known, const AttributeDefinition& definition) {
  if (!known) known = kernel.AttdefFind(definition.name);
  if (!known) known = kernel.AttdefCreate(definition);
}

}  // namespace

int Interaction::GetReferenceAttDefTag() {
  if (!attributeDefinitions_.reference) {
    AttributeDefinition definition;
    Reference::InitialiseAttDef(definition);
    FindOrMake(*kernel_, attributeDefinitions_.reference, definition);
  }
  return attributeDefinitions_.reference;
}

int Interaction::GetCoordinateSystemAttDefTag() {
  // Its owners are also the toolkit's, which the kernel alone does not know.
  int& known = attributeDefinitions_.coordinateSystem;
  if (!known) KYMUtils::FindAttDef(GetInterfaceVersion(), CoordinateSystem::GetAttDefName(), known);
  if (!known) {
    AttributeDefinition definition;
    CoordinateSystem::InitialiseAttDefDescription(definition);
    KYMUtils::CreateAttDef(GetInterfaceVersion(), definition, known);
  }
  return known;
}

int Interaction::GetProfileEntityAttDefTag() {
  FindOrMake(*kernel_, attributeDefinitions_.profileEntity, kProfileEntity);
  return attributeDefinitions_.profileEntity;
}

int Interaction::GetNonMergeableVertexAttDefTag() {
  FindOrMake(*kernel_, attributeDefinitions_.nonMergeableVertex, kNonMergeableVertex);
  return attributeDefinitions_.nonMergeableVertex;
}

bool Interaction::IsTestAttributeCollectorActive() { return TestAttributeCollector::Get(); }

int Interaction::IncrementTestAttribute(const std::string& name) {
  TestAttributeCollector* const collector = TestAttributeCollector::Get();
  return collector ? collector->IncrementTestAttribute(name) : 0;
}

double Interaction::IncrementTestAttribute(const std::string& name, double amount) {
  TestAttributeCollector* const collector = TestAttributeCollector::Get();
  return collector ? collector->IncrementTestAttribute(name, amount) : 0;
}

template <class Value>
void Insert(const std::string& name, const Value& value) {
  if (TestAttributeCollector* const collector = TestAttributeCollector::Get()) {
    collector->InsertTestAttribute(name, value);
  }
}

void Interaction::InsertTestAttribute(const std::string& name, const std::string& value) { Insert(name, value); }
void Interaction::InsertTestAttribute(const std::string& name, const char* value) { Insert(name, std::string(value)); }
void Interaction::InsertTestAttribute(const std::string& name, int value) { Insert(name, value); }
void Interaction::InsertTestAttribute(const std::string& name, double value) { Insert(name, value); }
void Interaction::InsertTestAttribute(const std::string& name, bool value) { Insert(name, value); }

void Interaction::InsertListTestAttribute(const std::string& name, const std::string& value) {
  if (TestAttributeCollector* const collector = TestAttributeCollector::Get()) {
    collector->InsertListTestAttribute(name, value);
  }
}

}  // namespace VOVERAD019
