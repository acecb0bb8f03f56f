#include <array>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/FeatureProperties.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/TestAttributeCollector.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/Model.h"

namespace VOVERAD019 {
namespace {

// Definitions go into part files: names, classes and fields are a format.
using namespace BX::FieldType;
const AttributeDefinition kProfileEntity = {"VARNEXA/QOR_PROFILE_ENTITY",
                                            BX::AttributeClass::Other,
                                            {BX_CLASS_edge, BX_CLASS_vertex},
                                            {{"QORProfileEntityMarker", Ints}}};
const AttributeDefinition kNonMergeableVertex = {
    "VARNEXA/QOR_NON_MERGEABLE_VERTEX", BX::AttributeClass::Standard, {BX_CLASS_vertex}, {}};

AttributeDefinition Properties(const char* name, int ownerClass, const std::array<const char*, 3>& fields) {
  return {.name = name,
          .attributeClass = BX::AttributeClass::Standard,
          .ownerClasses = {ownerClass},
          .fields = {{"version", Ints}, {fields[0], Ints}, {fields[1], Doubles}, {fields[2], String}}};
}

void FindOrMake(BXUtils& kernel, int& known, const AttributeDefinition& definition) {
  if (!known) known = kernel.AttdefFind(definition.name);
  if (!known) known = kernel.AttdefCreate(definition);
}

// Owners that are the toolkit's, the kernel alone does not know.
void FindOrMakeByToolkit(QOR::Version version, int& known, const AttributeDefinition& definition) {
  if (!known) KYMUtils::FindAttDef(version, definition.name, known);
  if (!known) KYMUtils::CreateAttDef(version, definition, known);
}

template <class Value>
void Insert(const std::string& name, const Value& value) {
  if (TestAttributeCollector* const collector = TestAttributeCollector::Get()) {
    collector->InsertTestAttribute(name, value);
  }
}

}  // namespace

int InteractionBase::GetReferenceAttDefTag() {
  if (!attributeDefinitions_.reference) {
    AttributeDefinition definition;
    Reference::InitialiseAttDef(definition);
    FindOrMake(*kernel_, attributeDefinitions_.reference, definition);
  }
  return attributeDefinitions_.reference;
}

int InteractionBase::GetReferenceTrackingAttdef() {
  if (!attributeDefinitions_.referenceTracking) {
    attributeDefinitions_.referenceTracking = Model::GetReferenceTrackingAttdef();
  }
  return attributeDefinitions_.referenceTracking;
}

int InteractionBase::GetCoordinateSystemAttDefTag() {
  if (!attributeDefinitions_.coordinateSystem) {
    AttributeDefinition definition;
    CoordinateSystem::InitialiseAttDefDescription(definition);
    FindOrMakeByToolkit(GetInterfaceVersion(), attributeDefinitions_.coordinateSystem, definition);
  }
  return attributeDefinitions_.coordinateSystem;
}

int InteractionBase::GetFeaturePropertiesAttDefTag() {
  if (!attributeDefinitions_.featureProperties) {
    AttributeDefinition definition;
    FeatureProperties::InitialiseAttDefDescription(definition);
    FindOrMakeByToolkit(GetInterfaceVersion(), attributeDefinitions_.featureProperties, definition);
  }
  return attributeDefinitions_.featureProperties;
}

int InteractionBase::GetBlendAttDefTag() {
  FindOrMakeByToolkit(GetInterfaceVersion(), attributeDefinitions_.blend,
                      Properties("ZOL/QOR_BLEND", BX_CLASS_face, {"integers", "doubles", "strings"}));
  return attributeDefinitions_.blend;
}

int InteractionBase::GetCornerAttDefTag() {
  FindOrMakeByToolkit(GetInterfaceVersion(), attributeDefinitions_.corner,
                      Properties("VARNEXA/QOR_CORNER", KYM_CLASS_feat, {"integers", "doubles", "strings"}));
  return attributeDefinitions_.corner;
}

int InteractionBase::GetConnectorPropertiesAttDefTag() {
  FindOrMakeByToolkit(GetInterfaceVersion(), attributeDefinitions_.connectorProperties,
                      Properties("VARNEXA/QOR_CONNECTOR_PROPERTIES", KYM_CLASS_joint, {"integer", "real", "string"}));
  return attributeDefinitions_.connectorProperties;
}

int InteractionBase::GetProfileEntityAttDefTag() {
  FindOrMake(*kernel_, attributeDefinitions_.profileEntity, kProfileEntity);
  return attributeDefinitions_.profileEntity;
}

int InteractionBase::GetNonMergeableVertexAttDefTag() {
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

void Interaction::InsertTestAttribute(const std::string& name, const char* value) { Insert(name, std::string(value)); }
void Interaction::InsertTestAttribute(const std::string& name, int value) { Insert(name, value); }
void Interaction::InsertTestAttribute(const std::string& name, bool value) { Insert(name, value); }

void Interaction::InsertListTestAttribute(const std::string& name, const std::string& value) {
  if (TestAttributeCollector* const collector = TestAttributeCollector::Get()) {
    collector->InsertListTestAttribute(name, value);
  }
}

}  // namespace VOVERAD019
