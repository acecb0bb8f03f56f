/*
 * Runs searches for related geometry and turns the tags they give into sets of faces that a test
 * can compare. A test first narrows the search settings with LookFor, then calls Find, and hands
 * the tags to GetClasses or GetRelations. Both resolve tags through FacesOf, so nested classes and
 * instances come out as plain pairs of face and instance. The results are multisets, so the order
 * in which the search reports its finds does not matter.
 */
#pragma once

#include <gtest/gtest.h>

#include <set>
#include <utility>
#include <vector>

#include "Hosted.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Object.h"
#include "host/slots/Relation.h"
#include "host/slots/RelationshipFind.h"

// A host that asks which geometry belongs together.
struct HostedFind : Hosted {
  HostedFind() { part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmEquivalenceClassBased); }

  // For these relationships alone, between faces that can have them.
  using Levels = std::vector<std::pair<QOR::GeometricFindRelationshipType, QOR::GeometricFindLevel>>;
  // Starts from the current settings and rewrites every supported level, so nothing remains from
  // an earlier call. An empty list turns all of them off, and of two entries for one type the
  // later wins.
  void LookFor(const Levels& wanted) {
    QOR::GeometricFindData data;
    part.Call(QOR::slot::GetGeometricFindData, data);
    for (int type = 0; type < QOR::GeometricFindRelationshipTypeMax; ++type) {
      for (int geometry = 0; geometry < QOR::GeometricFindGeometryTypeMax; ++geometry) {
        QOR::GeometricFindLevel& level = data.levels[type][geometry];
        // What is marked as not supported goes back as it came.
        if (level == QOR::GeometricFindLevelNotSupported) continue;
        level = QOR::GeometricFindLevelNone;
        for (const auto& [wantedType, wantedLevel] : wanted) {
          if (wantedType == type && geometry <= QOR::GeometricFindGeometryTypeSphere) level = wantedLevel;
        }
      }
    }
    part.Call(QOR::slot::SetGeometricFindData, data);
    EXPECT_EQ(QOR::ResultTypeSuccess, part.Result());
  }
  void LookFor(QOR::GeometricFindRelationshipType type) { LookFor({{type, QOR::GeometricFindLevelAll}}); }
  // Between these kinds of geometry alone.
  void LookFor(QOR::GeometricFindRelationshipType type, const std::set<QOR::GeometricFindGeometryType>& geometries) {
    QOR::GeometricFindData data;
    // This turns the other types off first. The settings must be read after it, or writing them
    // back would undo that. Unlike the overload above, the loop below can also turn on geometry
    // that comes after the sphere.
    LookFor(type);
    part.Call(QOR::slot::GetGeometricFindData, data);
    for (int geometry = 0; geometry < QOR::GeometricFindGeometryTypeMax; ++geometry) {
      QOR::GeometricFindLevel& level = data.levels[type][geometry];
      if (level == QOR::GeometricFindLevelNotSupported) continue;
      const bool isWanted = geometries.contains(QOR::GeometricFindGeometryType(geometry));
      level = isWanted ? QOR::GeometricFindLevelAll : QOR::GeometricFindLevelNone;
    }
    part.Call(QOR::slot::SetGeometricFindData, data);
  }

  // From one face; the first tag says where it is seen.
  QOR::Array<int> Find(int bodyOrInstance, int face) {
    part.Call(QOR::slot::FindGeometricRelations, QOR::Array<QOR::Array<int>>{{bodyOrInstance, face}},
              QOR::Array<QOR::Array<int>>());
    EXPECT_EQ(QOR::ResultTypeSuccess, part.Result());
    QOR::Array<int> tags;
    part.Call(QOR::slot::GetFoundRelations, &tags);
    return tags;
  }

  // Faces, each with the instance in which it is seen, or 0.
  using Faces = std::set<std::pair<int, int>>;
  // Follows a class down to its references and treats any other tag as a reference. The innermost
  // instance wins: a reference without its own, listed by a class under instance 3, gives {face,
  // 3}, but one that has instance 5 gives {face, 5}. Faces that are reached twice count once.
  Faces FacesOf(int classOrReference, int instance = 0) {
    if (part.Call(QOR::slot::GetObjectType, classOrReference) != QOR::ObjectTypeEquivalenceClass) {
      const int own = part.Call(QOR::slot::ReferenceGetInstance, classOrReference);
      return {{part.Call(QOR::slot::ReferenceGetEntity, classOrReference), own ? own : instance}};
    }
    QOR::Array<int> members, instances;
    part.Call(QOR::slot::EquivalenceClassGetMembers, classOrReference, &members, &instances);
    Faces faces;
    for (int i = 0; i < members.GetSize(); ++i) {
      faces.merge(FacesOf(members[i], instances[i] ? instances[i] : instance));
    }
    return faces;
  }
  // Two classes with the same faces are kept as two entries, so a class that is reported twice
  // shows up in a comparison.
  std::multiset<Faces> GetClasses(const QOR::Array<int>& found, QOR::EquivalenceClassType type) {
    std::multiset<Faces> classes;
    for (const int tag : found) {
      if (part.Call(QOR::slot::GetObjectType, tag) == QOR::ObjectTypeEquivalenceClass &&
          part.Call(QOR::slot::EquivalenceClassGetType, tag) == type) {
        classes.insert(FacesOf(tag));
      }
    }
    return classes;
  }
  // What each relation of the type ties; a class stands behind its head.
  std::multiset<std::vector<Faces>> GetRelations(const QOR::Array<int>& found, QOR::RelationType type) {
    // Filled in a pass of its own, because a relation may come before the classes it ties in the
    // list of tags.
    std::map<int, int> classOfHead;
    for (const int tag : found) {
      if (part.Call(QOR::slot::GetObjectType, tag) != QOR::ObjectTypeEquivalenceClass) continue;
      classOfHead[part.Call(QOR::slot::EquivalenceClassGetHeadReference, tag)] = tag;
    }
    std::multiset<std::vector<Faces>> relations;
    for (const int tag : found) {
      if (part.Call(QOR::slot::GetObjectType, tag) != QOR::ObjectTypeRelation ||
          part.Call(QOR::slot::RelationGetType, tag) != type) {
        continue;
      }
      // The ends keep the order that the relation gives them, so swapped ends make a different
      // entry.
      std::vector<Faces> ends;
      for (int i = 0; i < part.Call(QOR::slot::RelationGetReferenceCount, tag); ++i) {
        const int end = part.Call(QOR::slot::RelationGetReference, tag, i);
        // An end that heads a class stands for all faces of that class, any other end for its own
        // face.
        ends.push_back(FacesOf(classOfHead.contains(end) ? classOfHead[end] : end));
      }
      relations.insert(ends);
    }
    return relations;
  }
};
