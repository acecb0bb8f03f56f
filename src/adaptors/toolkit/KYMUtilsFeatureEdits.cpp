/*
 * Removes and restores topologies of a feature, changes its unders and makes new features, also
 * when one feature lies on several bodies. An edit is sorted by body, the sibling on each body
 * gets its own journalled kernel call, and the kernel's error is turned into a result. After a
 * removal, siblings without topologies are deleted. UpdateFeatureBodyProperties then brings the
 * multi-body marks in line with the siblings that are there. Siblings have to be asked for before
 * a call that may delete them, and asked anew after it.
 */
#include <algorithm>
#include <map>
#include <set>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "adaptors/toolkit/ToolkitRecords.h"

// Edits of features. The toolkit changes one feature on one body in a call, so what an edit names is sorted by body
// first. A rigid feature on several bodies has one sibling on each that holds its topologies there, and one that holds
// its unders.
namespace VOVERAD019 {

namespace {

using Parameters = FeatureMultipleBodyParameters;

// The result for an error of the toolkit; 5 for those without a row.
struct ErrorRow {
  int error;
  QOR::ResultType result;
};
QOR::ResultType ResultOf(int error, std::initializer_list<ErrorRow> rows) {
  if (error == 0) return QOR::ResultTypeSuccess;
  const auto* row = std::ranges::find(rows, error, &ErrorRow::error);
  return row == rows.end() ? QOR::ResultTypeFailed : row->result;
}

// Topologies that leave or join a feature on one body.
struct TopolEdit {
  // Labels run parallel to topols or are empty. Edges have no labels and may lie on a body without
  // any of the topologies.
  KernelTags topols;
  std::vector<int> labels;
  KernelTags edges;

  // The options point into edges, so the edit has to live until the kernel call is over.
  KYM_FEAT_remove_topols_o_s Options() const { return {.edgeCount = Count(edges), .edges = edges.data()}; }
};

// By body. Without labels none are kept. False when an entity is dead.
bool SortByBody(QOR::Version version, KernelTag feature, const Parameters& parameters, const TopolEdit& edit,
                std::map<KernelTag, TopolEdit>& sorted) {
  // Only a rigid feature is split, and only while the mode of the parameters is set. For any
  // other, everything goes to the body of the feature, and the bodies of the entities are not
  // asked for.
  const bool isOnSeveralBodies =
      parameters.GetMode() && KYMUtils::IsFeatureOfType(version, feature, KYM::FeatureType::Rigid);
  const KernelTag ownBody = QORBody::BodyTagOfEntity(feature);
  const auto bodyOf = [&](KernelTag entity) { return isOnSeveralBodies ? QORBody::BodyTagOfEntity(entity) : ownBody; };
  for (std::size_t i = 0; i < edit.topols.size(); ++i) {
    TopolEdit& onBody = sorted[bodyOf(edit.topols[i])];
    onBody.topols.push_back(edit.topols[i]);
    if (!edit.labels.empty()) onBody.labels.push_back(edit.labels[i]);
  }
  // Entries arise on first use, so a body with edges alone also gets one, with no topologies.
  for (const KernelTag edge : edit.edges) sorted[bodyOf(edge)].edges.push_back(edge);
  return !sorted.contains(0);
}

bool Exists(QOR::Version version, KernelTag feature) { return KYMUtils::IsItem(version, feature); }

// Siblings that are left with unders alone have nothing to hold any more.
bool DeleteLeftOver(const KernelTags& siblings, const Parameters& parameters) {
  // The list of siblings dates from before the edit, so some may be gone. The first that still
  // exists stands for the whole feature, and its siblings are asked for anew. True means that
  // there was nothing to do, that a question had no answer, or that the deletions worked; only a
  // failed deletion gives false.
  const QOR::Version version = parameters.GetVersion();
  const auto left = std::ranges::find_if(siblings, [&](KernelTag sibling) { return Exists(version, sibling); });
  if (left == siblings.end()) return true;
  Parameters now = parameters.Anew();
  KernelTags remaining;
  if (!now.FindRPFSiblingFeatures(*left, remaining) || !now.GetFeaturePropertiesValue(*left)) return true;
  KernelTags topols;
  if (!KYMUtils::AskFeatureTopolList(*left, now, topols) || !topols.empty()) return true;
  return std::ranges::all_of(remaining, KYMUtils::DeleteFeatureOnly);
}

// Features that an edit has made siblings stay so, also next to others with their identifier.
void MarkAsSiblings(const Parameters& parameters, const KernelTags& features) {
  const KernelTag attdef = parameters.GetFeaturePropertiesAttDef();
  // Marks need an attribute definition, at least two features and an identifier. Without one of
  // these nothing is written.
  if (attdef == 0 || features.size() < 2 || KYMUtils::AskFeatureIdentifier(features.front()) == 0) return;
  for (const KernelTag feature : features) {
    FeatureProperties(attdef, parameters.GetVersion(), feature).SetMultiBody(true);
  }
}

// Makes one feature on one body.
int MakeOne(QOR::Version version, const FeatureDefinition& definition, KernelTag& feature) {
  // The options point into the definition, which has to live until the call is over. Labels run
  // parallel to their topologies or unders, and roles to the variational labels. The answer is the
  // kernel's error, 0 when the feature was made.
  const KYM_TOPOL_make_feat_o_s options{.underCount = Count(definition.unders),
                                        .unders = definition.unders.data(),
                                        .underLabels = definition.underLabels.data(),
                                        .canonicalUnders = definition.canonicalUnders,
                                        .type = definition.type,
                                        .labelCount = Count(definition.variationalLabels),
                                        .labels = definition.variationalLabels.data(),
                                        .roles = definition.variationalRoles.data()};
  return Journalled(KYM_NAMED(KYM_TOPOL_make_feat), Count(definition.topols), definition.topols.data(),
                    definition.labels.data(), definition.canonicalTopols, definition.identifier,
                    OptionsFor(version, options), &feature);
}

void InsertBodies(const KernelTags& entities, KernelTagSet& bodies) {
  for (const KernelTag entity : entities) bodies.insert(QORBody::BodyTagOfEntity(entity));
}

// The features that make up a definition: one for the unders on each body, then one for the topologies on each. On a
// single body it is one feature. False when an entity is dead, or no topology has a variational label.
bool SplitByBody(const Parameters& parameters, const FeatureDefinition& whole, std::vector<FeatureDefinition>& pieces) {
  KernelTagSet bodies;
  InsertBodies(whole.topols, bodies);
  InsertBodies(whole.unders, bodies);
  if (bodies.empty() || bodies.contains(0)) return false;
  if (!parameters.GetMode() || whole.type != KYM::FeatureType::Rigid || bodies.size() == 1) {
    pieces = {whole};
    return std::ranges::all_of(whole.variationalLabels, [&](int label) { return Contains(whole.labels, label); });
  }

  // Only the lists are emptied, so each piece carries the type, the identifier and the count of
  // canonical unders of the whole.
  FeatureDefinition empty = whole;
  empty.topols = empty.unders = {};
  empty.labels = empty.underLabels = empty.variationalLabels = empty.variationalRoles = {};
  std::map<KernelTag, FeatureDefinition> ofTopols;
  std::map<KernelTag, FeatureDefinition> ofUnders;
  std::map<int, KernelTag> bodyOfLabel;
  for (std::size_t i = 0; i < whole.topols.size(); ++i) {
    const KernelTag body = QORBody::BodyTagOfEntity(whole.topols[i]);
    FeatureDefinition& piece = ofTopols.emplace(body, empty).first->second;
    piece.topols.push_back(whole.topols[i]);
    piece.labels.push_back(whole.labels[i]);
    // A label that stands on several bodies keeps the last one, so its variational role goes to a
    // single piece.
    bodyOfLabel[whole.labels[i]] = body;
  }
  // The pieces for unders hold no topologies, so their count of canonical topologies is 0. The
  // pieces made above keep the count of the whole.
  empty.canonicalTopols = 0;
  for (std::size_t i = 0; i < whole.unders.size(); ++i) {
    const KernelTag body = QORBody::BodyTagOfEntity(whole.unders[i]);
    FeatureDefinition& piece = ofUnders.emplace(body, empty).first->second;
    piece.unders.push_back(whole.unders[i]);
    piece.underLabels.push_back(whole.underLabels[i]);
  }
  for (std::size_t i = 0; i < whole.variationalLabels.size(); ++i) {
    const auto body = bodyOfLabel.find(whole.variationalLabels[i]);
    if (body == bodyOfLabel.end()) return false;
    FeatureDefinition& piece = ofTopols.at(body->second);
    piece.variationalLabels.push_back(whole.variationalLabels[i]);
    piece.variationalRoles.push_back(whole.variationalRoles[i]);
  }
  // With topologies on bodies 1 and 2 and unders on body 1 there are three pieces: unders on 1,
  // topologies on 1, topologies on 2. As the unders come first and MakeFeature answers the first
  // feature made, the feature given back is then one that holds unders.
  for (auto& [body, piece] : ofUnders) pieces.push_back(std::move(piece));
  for (auto& [body, piece] : ofTopols) pieces.push_back(std::move(piece));
  return true;
}

// What an edit does to the unders of each sibling, by body and sibling. Sibling 0 is one to be made.
using UndersEdits = std::map<std::pair<KernelTag, KernelTag>, FeatureUndersEdit>;

// An under of a feature, with the sibling that has it.
struct HeldUnder {
  KernelTag under = 0;
  int label = 0;
  KernelTag sibling = 0;
};

std::vector<HeldUnder> AskHeldUnders(KernelTag feature, Parameters& parameters) {
  KernelTags siblings;
  parameters.FindRPFSiblingFeatures(feature, siblings);
  std::vector<HeldUnder> held;
  for (const KernelTag sibling : siblings) {
    KernelArray<int> unders;
    KernelArray<int> labels;
    if (KYM_FEAT_ask_unders(sibling, &unders.count, &unders.array, &labels.array)) continue;
    for (int i = 0; i < unders.count; ++i) held.push_back({unders[i], labels[i], sibling});
  }
  return held;
}

// Answers the result of what cannot be done.
QOR::ResultType SortUnders(KernelTag feature, Parameters& parameters, const FeatureUndersEdit& edit,
                           UndersEdits& sorted) {
  // Finds or makes the entry of a sibling, so that several changes to one sibling end up in a
  // single kernel call.
  const auto editOf = [&](KernelTag sibling) -> FeatureUndersEdit& {
    return sorted[{QORBody::BodyTagOfEntity(sibling), sibling}];
  };
  const std::vector<HeldUnder> held = AskHeldUnders(feature, parameters);
  // A label may stand on unders of several siblings, so the search goes on after the first match.
  // A label that none of them has ends the sorting. What was sorted by then has no effect, since
  // FeatureSetUnders makes no change after a failed result.
  for (const int label : edit.deletedLabels) {
    bool isKnown = false;
    for (const HeldUnder& h : held) {
      if (h.label != label) continue;
      editOf(h.sibling).deletedLabels.push_back(label);
      isKnown = true;
    }
    if (!isKnown) return QOR::ResultTypeLabelUnknown;
  }
  for (const KernelTag under : edit.deletedUnders) {
    const auto holder = std::ranges::find(held, under, &HeldUnder::under);
    if (holder == held.end()) return QOR::ResultTypeFailed;
    editOf(holder->sibling).deletedUnders.push_back(under);
  }

  // On several bodies a new one goes to a sibling that holds nothing but unders, or else to one that loses some.
  KernelTagSet bodies = parameters.GetFeatureBodies(feature);
  InsertBodies(edit.newUnders, bodies);
  // The bodies of the new unders count too: a rigid feature on body 1 alone that gets an under on
  // body 2 is treated as one on several bodies.
  const bool isOnSeveralBodies = parameters.GetMode() && bodies.size() > 1 &&
                                 KYMUtils::IsFeatureOfType(parameters.GetVersion(), feature, KYM::FeatureType::Rigid);
  for (std::size_t i = 0; i < edit.newUnders.size(); ++i) {
    const KernelTag body = QORBody::BodyTagOfEntity(isOnSeveralBodies ? edit.newUnders[i] : feature);
    if (body == 0) return QOR::ResultTypeFailed;
    KernelTag holder = feature;
    // Say a new under lies on body 2. A sibling there with unders alone takes it. One with
    // topologies takes it only if it is in the sorted edits already, because it loses an under or
    // a label. Otherwise the under goes to sibling 0, and FeatureSetUnders makes a new sibling.
    // Further new unders on that body join the same entry.
    if (isOnSeveralBodies && !parameters.FindSiblingFeatureOnBody(body, feature, holder, false)) {
      holder = 0;
      parameters.FindSiblingFeatureOnBody(body, feature, holder, true);
      if (!sorted.contains({body, holder})) holder = 0;
    }
    FeatureUndersEdit& onBody = sorted[{body, holder}];
    onBody.newUnders.push_back(edit.newUnders[i]);
    onBody.newLabels.push_back(edit.newLabels[i]);
  }
  // An edit that names no unders still gets an entry, so that the count of canonical unders
  // reaches the kernel.
  if (sorted.empty()) editOf(feature);
  return QOR::ResultTypeSuccess;
}

int SetUnders(QOR::Version version, KernelTag feature, int canonicalUnders, const FeatureUndersEdit& edit) {
  // Removals and additions go in one call. The options point into the edit, which has to live
  // until then.
  const KYM_FEAT_set_unders_o_s options{.deletedLabelCount = Count(edit.deletedLabels),
                                        .deletedLabels = edit.deletedLabels.data(),
                                        .deletedCount = Count(edit.deletedUnders),
                                        .deleted = edit.deletedUnders.data(),
                                        .addedCount = Count(edit.newUnders),
                                        .added = edit.newUnders.data(),
                                        .addedLabels = edit.newLabels.data()};
  return Journalled(KYM_NAMED(KYM_FEAT_set_unders), feature, canonicalUnders, OptionsFor(version, options));
}

}  // namespace

// Topologies.

bool KYMUtils::FeatureRemoveTopols(QOR::Version version, KernelTag feature, const KernelTags& topols,
                                   const KernelTags& boundaryEdges, Parameters& parameters, Result* result) {
  std::map<KernelTag, TopolEdit> sorted;
  if (!SortByBody(version, feature, parameters, {topols, {}, boundaryEdges}, sorted)) {
    SetResult(result, QOR::ResultTypeNotFound);
    return false;
  }
  KernelTags siblings;
  // Asked before the calls, because the feature may be gone afterwards and could not lead to its
  // siblings any more.
  parameters.FindRPFSiblingFeatures(feature, siblings);
  Result outcome = QOR::ResultTypeSuccess;
  for (const auto& [body, edit] : sorted) {
    KernelTag onBody = feature;
    parameters.FindSiblingFeatureOnBody(body, feature, onBody, true);
    const int error = Journalled(KYM_NAMED(KYM_FEAT_remove_topols), onBody, Count(edit.topols), edit.topols.data(),
                                 OptionsFor(version, edit.Options()));
    outcome = ResultOf(error, {{KYM::Error::TopolIsThere, QOR::ResultTypeRepeated},
                               {KYM::Error::NotInFeature, QOR::ResultTypeNotFound},
                               {18050, QOR::ResultTypeNotFound},
                               {KYM::Error::WrongEntity, QOR::ResultTypeNotFound}});
    // A failure ends the loop, and bodies dealt with before keep their change. The deletion of
    // left-over siblings below runs in either case.
    if (outcome != QOR::ResultTypeSuccess) break;
  }
  if (!DeleteLeftOver(siblings, parameters)) outcome = QOR::ResultTypeFailed;
  // The calls above may have deleted the feature itself.
  if (Exists(version, feature)) UpdateFeatureBodyProperties(parameters, feature);
  SetResult(result, outcome);
  return outcome == QOR::ResultTypeSuccess;
}

void KYMUtils::FeatureRestoreTopols(QOR::Version version, KernelTag feature, const KernelTags& topols,
                                    const std::vector<int>& labels, const KernelTags& nonBoundaryEdges,
                                    Parameters& parameters, Result* result) {
  FeatureDefinition whole;
  Result outcome = QOR::ResultTypeSuccess;
  AskFeatureTopols(feature, parameters, whole.topols, whole.labels);
  AskFeatureCanonicalCounts(version, feature, parameters, whole.canonicalTopols, whole.canonicalUnders, &outcome);
  // Labels already held and those to come back are counted together, each once and without 0,
  // before any body is touched. With 0, 1 and 2 held and 2 and 3 coming back there are three: 1, 2
  // and 3. A feature with 2 canonical topologies is then refused.
  std::set<int> allLabels(whole.labels.begin(), whole.labels.end());
  allLabels.insert(labels.begin(), labels.end());
  allLabels.erase(0);  // none
  std::map<KernelTag, TopolEdit> sorted;
  if (outcome == QOR::ResultTypeSuccess && Count(allLabels) > whole.canonicalTopols) {
    outcome = QOR::ResultTypeTooManyLabels;
  } else if (!SortByBody(version, feature, parameters, {topols, labels, nonBoundaryEdges}, sorted)) {
    outcome = QOR::ResultTypeFailed;
  }

  if (outcome != QOR::ResultTypeSuccess) {
    SetResult(result, outcome);
    return;
  }

  // Each body gets back what it can. The first failure is told.
  const auto tell = [&outcome](Result ofBody) {
    if (outcome == QOR::ResultTypeSuccess) outcome = ofBody;
  };
  for (const auto& [body, edit] : sorted) {
    KernelTag onBody = 0;
    if (parameters.FindSiblingFeatureOnBody(body, feature, onBody, true)) {
      const int error = Journalled(KYM_NAMED(KYM_FEAT_restore_topols), onBody, Count(edit.topols), edit.topols.data(),
                                   edit.labels.data(), OptionsFor(version, edit.Options()));
      tell(ResultOf(error, {{KYM::Error::TopolIsThere, QOR::ResultTypeRepeated},
                            {18051, QOR::ResultTypeLabelUnknown},
                            {KYM::Error::TooManyLabels, QOR::ResultTypeTooManyLabels},
                            {18058, QOR::ResultTypeLabelCountWrong},
                            {18502, QOR::ResultTypeGeometryUnfit},
                            {KYM::Error::DifferentBodies, QOR::ResultTypeSeveralBodies}}));
      continue;
    }
    // The feature is gone from this body and is made there again.
    FeatureDefinition anew{.topols = edit.topols, .labels = edit.labels, .canonicalTopols = whole.canonicalTopols};
    // The new sibling gets the type, the identifier and both canonical counts of the feature, so
    // that it fits the others. It gets no unders, as only topologies come back.
    anew.canonicalUnders = whole.canonicalUnders;
    anew.type = AskFeatureType(version, feature);
    anew.identifier = AskFeatureIdentifier(feature);
    if (MakeOne(version, anew, onBody) == 0) {
      MarkAsSiblings(parameters, {feature, onBody});  // it may have forgotten that it had any
    } else {
      tell(QOR::ResultTypeNotFound);
    }
  }
  SetResult(result, outcome);
  UpdateFeatureBodyProperties(parameters, feature);
}

// Unders.

void KYMUtils::FeatureSetUnders(QOR::Version version, KernelTag feature, int canonicalUnders, Parameters& parameters,
                                const FeatureUndersEdit& edit, Result* result) {
  UndersEdits sorted;
  Result outcome = SortUnders(feature, parameters, edit, sorted);
  FeatureDefinition ofUnders;
  ofUnders.canonicalUnders = canonicalUnders;
  ofUnders.type = AskFeatureType(version, feature);
  ofUnders.identifier = AskFeatureIdentifier(feature);
  // New siblings are made first. If one cannot be made, the second loop does nothing and the
  // existing siblings keep their unders. In that loop, too, the first failure skips the rest.
  for (const auto& [place, part] : sorted) {
    if (place.second != 0 || outcome != QOR::ResultTypeSuccess) continue;
    ofUnders.unders = part.newUnders;
    ofUnders.underLabels = part.newLabels;
    const KernelTag made = MakeFeature(parameters, ofUnders);
    if (made == 0)
      outcome = QOR::ResultTypeFailed;
    else
      MarkAsSiblings(parameters, {feature, made});
  }
  for (const auto& [place, part] : sorted) {
    if (place.second == 0 || outcome != QOR::ResultTypeSuccess) continue;
    outcome = ResultOf(SetUnders(version, place.second, canonicalUnders, part),
                       {{KYM::Error::TopolIsThere, QOR::ResultTypeRepeated},
                        {18047, QOR::ResultTypeUndersInvalid},
                        {18051, QOR::ResultTypeLabelUnknown},
                        {KYM::Error::TooManyLabels, QOR::ResultTypeTooManyLabels},
                        {KYM::Error::DifferentBodies, QOR::ResultTypeSeveralBodies}});
  }
  SetResult(result, outcome);
  if (outcome == QOR::ResultTypeSuccess && Exists(version, feature)) UpdateFeatureBodyProperties(parameters, feature);
}

// New features.

KernelTag KYMUtils::MakeFeature(Parameters& parameters, const FeatureDefinition& definition) {
  // A definition that counts canonical topologies but names none is refused. One with unders alone
  // needs a count of 0.
  if (definition.topols.empty() && definition.canonicalTopols != 0) return 0;
  std::vector<FeatureDefinition> pieces;
  if (!SplitByBody(parameters, definition, pieces)) return 0;
  KernelTags made;
  for (const FeatureDefinition& piece : pieces) {
    KernelTag feature = 0;
    if (MakeOne(parameters.GetVersion(), piece, feature)) {
      std::ranges::for_each(made, DeleteFeatureOnly);  // on one body alone it would be another feature
      return 0;
    }
    made.push_back(feature);
  }
  MarkAsSiblings(parameters, made);
  UpdateFeatureBodyProperties(parameters, made.front());
  return made.front();
}

void KYMUtils::UpdateFeatureBodyProperties(Parameters& parameters, KernelTag feature) {
  const KernelTag attdef = parameters.GetFeaturePropertiesAttDef();
  // Made anew because features may have been made or deleted since the caller's parameters were
  // filled.
  Parameters now = parameters.Anew();
  KernelTags siblings;
  if (attdef == 0 || !now.FindRPFSiblingFeatures(feature, siblings)) return;
  const bool isOnSeveralBodies = siblings.size() > 1;
  for (const KernelTag sibling : siblings) {
    FeatureProperties properties(attdef, parameters.GetVersion(), sibling);
    // With two or more siblings each is marked. One left alone has its mark set to false, but only
    // if it had one, so a single feature without a mark is not written to.
    if (isOnSeveralBodies || properties.IsMultiBody()) properties.SetMultiBody(isOnSeveralBodies);
  }
}

}  // namespace VOVERAD019
