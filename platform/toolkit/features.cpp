/*
 * Keeps features: items that group topologies of one body, either as the feature's own or as
 * unders on which it depends, and answers the KYM calls about them. A feature's integers are a
 * header followed by rows of five, and the label of each membership is the number of its entity's
 * row. Edits go through Seating, which works on a copy of the integers, appends rows instead of
 * changing old ones, and writes the copy back once at the end. Since old rows stay, they also
 * serve as a memory of the roles of labels and of whether the feature ever had topologies of its
 * own. Holes share this layout, so most calls take both kinds.
 */
#include "toolkit/features.h"

#include <algorithm>
#include <map>
#include <set>

#include "kernel/convert.h"
#include "kernel/model/Labels.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr int kRowSize = 5;

// The header does not count: FirstRow + 15 integers make three rows.
int RowCount(const std::vector<int>& ints) { return (static_cast<int>(ints.size()) - FirstRow) / kRowSize; }

const std::vector<int>& FeatureInts(int feature) {
  Require(IsFeature(feature), KYM::Error::WrongEntity);
  return IntsOf(feature);
}

// The members in their order, with their rows.
std::vector<FeatureTopol> TopolsOf(int feature) {
  const std::vector<int>& ints = FeatureInts(feature);
  std::vector<FeatureTopol> topols;
  for (const Member& member : MembersOf(feature)) topols.push_back({member.entity, RowOf(ints, member.label)});
  return topols;
}

// What an entity is to a feature with those numbers.
FeatureRow RowIn(int feature, const std::vector<int>& ints, int entity) {
  // An entity that is no member gets an empty row, so callers can test isTopol and isUnder without
  // asking for the membership first.
  BodyOf(entity);
  const int membership = FindMembership(feature, entity);
  return membership ? RowOf(ints, TheModel().Get<Membership>(membership).label) : FeatureRow();
}

// Gives entities other rows in a feature. The rows are written once, at the end.
class Seating {
 public:
  explicit Seating(int feature) : feature_(feature), ints_(FeatureInts(feature)) {}

  // Reads from the copy. After a Put the membership already has the number of a row that the
  // feature itself lacks until Write, so reading the feature's own integers in between would find
  // an empty row.
  FeatureRow RowOf(int entity) const { return RowIn(feature_, ints_, entity); }
  // One that is nothing to the feature any more leaves it.
  void Put(int entity, const FeatureRow& row) {
    const int membership = FindMembership(feature_, entity);
    // Only the membership goes. The entity's old row stays in the integers, where RoleOf and
    // IsSpentFeature still find it.
    if (!row.isTopol && !row.isUnder) return membership ? RemoveMember(membership) : void();
    Require(BodyOf(entity) == TheModel().Head(feature_)->body, KYM::Error::DifferentBodies);
    // The number is taken before the row is appended: with three rows there, numbered 0 to 2, the
    // new one is 3. A row of its own also keeps the change from other members that share the old
    // one.
    const int number = RowCount(ints_);
    AddRow(ints_, row);
    if (membership)
      TheModel().Edit<Membership>(membership).label = number;
    else
      AddMember(feature_, entity, number);
  }
  std::vector<int>& Ints() { return ints_; }
  // To be called last, and once, as it moves the integers away. They must be written before the
  // feature is tested for being spent, because the memberships may point at rows that are only in
  // the copy.
  void Write() {
    SetInts(feature_, KindOf(feature_), std::move(ints_));
    if (IsSpent(feature_)) EraseItem(feature_);
  }

 private:
  const int feature_;
  std::vector<int> ints_;
};

void RequireDistinct(std::span<const int> topols) {
  Require(std::set(topols.begin(), topols.end()).size() == topols.size(), KYM::Error::TopolIsThere);
}

// Distinct labels; 0 is none.
std::set<int> LabelsOf(const std::vector<FeatureTopol>& topols) {
  // Only topologies that are members now count. Labels of rows left behind, or of rows kept for
  // later, do not.
  std::set<int> labels;
  for (const auto& [topol, row] : topols)
    if (row.isTopol && row.label) labels.insert(row.label);
  return labels;
}

// A label keeps the role it was made with, also while no topology has it.
int RoleOf(const std::vector<int>& ints, int label) {
  // Searches from the oldest row on, so the first role given to a label wins. A row counts if it
  // is or was a topology's, or if it is neither topology nor under, as those that Make adds for
  // labels to come. Rows of mere unders are passed over.
  for (int i = 0; i < RowCount(ints); ++i)
    if (const FeatureRow row = RowOf(ints, i); row.label == label && (row.isTopol || !row.isUnder)) return row.role;
  return KYM::Role::NotVariational;
}

// The pointer to a member chooses the question: isTopol finds features that own the entity,
// isUnder those that depend on it. One entity may be both to the same feature.
std::vector<int> FeaturesWith(int entity, int FeatureRow::*part) {
  std::vector<int> features;
  if (!HasAnyItem(Kind::Feature) && !HasAnyItem(Kind::Hole)) return features;
  for (const Member& place : PlacesOf(entity))
    if (IsFeature(place.item) && RowOf(IntsOf(place.item), place.label).*part) features.push_back(place.item);
  return features;
}

// The labels are either empty, which gives each topology label 0, or as many as the topologies. A
// feature without topologies needs at least one under and a canonical number of 0.
int Make(std::span<const int> topols, std::span<const int> labels, int canonicalTopols, int identifier,
         const KYM_TOPOL_make_feat_o_s& options) {
  const auto unders = Given(options.underCount, options.unders);
  const auto variational = Given(options.labelCount, options.labels);
  Require(!topols.empty() || (canonicalTopols == 0 && !unders.empty()), KYM::Error::WrongEntity);
  RequireDistinct(topols), RequireDistinct(unders);

  std::map<int, int> roles;
  // A label listed without roles remains variational, while one that is not listed at all becomes
  // NotVariational below.
  for (std::size_t i = 0; i < variational.size(); ++i)
    roles[variational[i]] = options.roles ? options.roles[i] : KYM::Role::RemainsVariational;
  std::vector<FeatureTopol> members;
  std::map<int, std::size_t> places;
  std::set<int> distinct;
  for (std::size_t i = 0; i < topols.size(); ++i) {
    const int label = labels.empty() ? 0 : labels[i];
    const auto role = roles.find(label);
    places[topols[i]] = members.size();
    members.push_back({topols[i], {1, label, role == roles.end() ? KYM::Role::NotVariational : role->second}});
    if (label) distinct.insert(label);
  }
  // A canonical number of 0 sets no limit here. Otherwise it limits distinct labels, not
  // topologies: five faces with the labels 1, 1, 2, 2 and 0 need only 2.
  Require(canonicalTopols == 0 || static_cast<int>(distinct.size()) <= canonicalTopols, KYM::Error::TooManyLabels);
  for (std::size_t i = 0; i < unders.size(); ++i) {
    // An entity that is both topology and under gets one member with one row for both parts.
    // Topologies 11 and 12 with unders 12 and 13 make three members, of which 12 has isTopol and
    // isUnder set.
    const auto [at, isNew] = places.try_emplace(unders[i], members.size());
    if (isNew) members.push_back({unders[i], {}});
    FeatureRow& row = members[at->second].row;
    row.isUnder = 1, row.underLabel = options.underLabels ? options.underLabels[i] : 0;
  }

  std::vector<int> all;
  for (const FeatureTopol& member : members) all.push_back(member.topol);
  std::vector<int> ints(FirstRow);
  ints[Identifier] = identifier, ints[Type] = options.type;
  ints[CanonicalTopols] = canonicalTopols, ints[CanonicalUnders] = options.canonicalUnders;
  const int feature = MakeFeature(Kind::Feature, CommonBodyOf(all), ints, members);
  // Labels that are to come keep their roles in rows of their own.
  ints = IntsOf(feature);
  // With roles for labels 1, 2 and 3 but topologies for 1 and 2 only, one row {0, 3, role} is
  // added behind those of the members. No member has its number; RoleOf finds it when a topology
  // with label 3 is restored.
  for (const auto& [label, role] : roles)
    if (!distinct.contains(label)) AddRow(ints, {0, label, role});
  SetInts(feature, Kind::Feature, std::move(ints));
  return feature;
}

void RemoveTopols(int feature, std::span<const int> topols) {
  Seating seating(feature);
  RequireDistinct(topols);
  for (const int topol : topols) {
    FeatureRow row = seating.RowOf(topol);
    Require(row.isTopol, KYM::Error::NotInFeature);
    // The part as an under is left alone. An entity that is also an under therefore stays a
    // member, and any other one leaves the feature in Put.
    row.isTopol = row.label = 0;
    seating.Put(topol, row);
  }
  seating.Write();
}

void RestoreTopols(int feature, std::span<const int> topols, std::span<const int> labels) {
  Seating seating(feature);
  RequireDistinct(topols);
  std::set<int> distinct = LabelsOf(TopolsOf(feature));
  // The limit is the canonical number, or the count of labels now in use if that is greater, so
  // that a label already there can always be given again. With a canonical number of 3 and labels
  // 1 and 2 in use, 3 may be added, but 3 and 4 together are refused.
  const std::size_t most = std::max<std::size_t>(std::max(seating.Ints()[CanonicalTopols], 0), distinct.size());
  for (const int label : labels)
    if (label) distinct.insert(label);
  Require(distinct.size() <= most, KYM::Error::TooManyLabels);
  std::map<int, int> roles;
  // A label that comes back gets its former role from the rows left behind. One that the feature
  // has never known becomes NotVariational.
  for (const int label : labels) roles.try_emplace(label, RoleOf(seating.Ints(), label));
  for (std::size_t i = 0; i < topols.size(); ++i) {
    FeatureRow row = seating.RowOf(topols[i]);
    Require(!row.isTopol, KYM::Error::TopolIsThere);
    row.isTopol = 1, row.label = labels.empty() ? 0 : labels[i];
    if (!labels.empty()) row.role = roles[row.label];
    seating.Put(topols[i], row);
  }
  seating.Write();
}

// Removes first, then adds. An under can thus be named in both lists to get another label, and all
// unders can be exchanged in one call, since whether the feature is spent is asked only in Write.
void SetUnders(int feature, int canonicalUnders, const KYM_FEAT_set_unders_o_s& options) {
  Seating seating(feature);
  const auto deletedLabels = Given(options.deletedLabelCount, options.deletedLabels);
  const auto deleted = Given(options.deletedCount, options.deleted);
  const auto added = Given(options.addedCount, options.added);
  RequireDistinct(deleted), RequireDistinct(added);
  const auto remove = [&](int under, FeatureRow row) {
    row.isUnder = row.underLabel = 0;
    seating.Put(under, row);
  };
  for (const int under : deleted) {
    const FeatureRow row = seating.RowOf(under);
    Require(row.isUnder, KYM::Error::NotInFeature);
    remove(under, row);
  }
  // Runs after the single deletions and reads through the seating, so an under already removed
  // above no longer has isUnder set and is not taken twice. A label of 0 in the list removes the
  // unders without a label.
  for (const Member& member : MembersOf(feature)) {
    const FeatureRow row = seating.RowOf(member.entity);
    if (row.isUnder && std::ranges::find(deletedLabels, row.underLabel) != deletedLabels.end())
      remove(member.entity, row);
  }
  for (std::size_t i = 0; i < added.size(); ++i) {
    FeatureRow row = seating.RowOf(added[i]);
    Require(!row.isUnder, KYM::Error::TopolIsThere);
    row.isUnder = 1, row.underLabel = options.addedLabels ? options.addedLabels[i] : 0;
    seating.Put(added[i], row);
  }
  // Taken as given, without comparing it with the unders there are.
  seating.Ints()[CanonicalUnders] = canonicalUnders;
  seating.Write();
}

// They tell of a part of a face, which is a face of its own by now: only live ones can do so.
void CheckEdges(int count, const int* edges) {
  for (const int edge : Given(count, edges)) TheModel().Get<Edge>(edge);
}

}  // namespace

// A number without a row gives an empty one instead of failing. The order of the five values must
// be the same as in AddRow, and kRowSize must match both.
FeatureRow RowOf(const std::vector<int>& ints, int number) {
  if (number < 0 || number >= RowCount(ints)) return {};
  const int* row = &ints[FirstRow + kRowSize * number];
  return {row[0], row[1], row[2], row[3], row[4]};
}

void AddRow(std::vector<int>& ints, const FeatureRow& row) {
  ints.insert(ints.end(), {row.isTopol, row.label, row.role, row.isUnder, row.underLabel});
}

// The integers passed in must hold the header alone: members are numbered from 0 in the order of
// their rows, so rows already there would shift them against each other.
int MakeFeature(Kind kind, int body, std::vector<int> ints, const std::vector<FeatureTopol>& topols,
                std::vector<double> reals) {
  for (const FeatureTopol& member : topols) AddRow(ints, member.row);
  const int feature = MakeItem(kind, body, std::move(ints), std::move(reals));
  int number = 0;
  for (const FeatureTopol& member : topols) AddMember(feature, member.topol, number++);
  return feature;
}

// An entity that is in both keeps its row in the first feature, and what it was to the other is
// lost. Labels come over unchanged, so equal ones merge, and the header of the first feature stays
// as it was. Rows of the other that no member uses are dropped.
void JoinFeature(int feature, int other) {
  Seating seating(feature);
  for (const auto& [topol, row] : TopolsOf(other))
    if (!FindMembership(feature, topol)) seating.Put(topol, row);
  seating.Write();
  EraseItem(other);
}

// One that had topologies of its own goes with the last of them, one of unders only with the last under.
bool IsSpentFeature(int feature) {
  const std::vector<int>& ints = IntsOf(feature);
  bool hadTopols = false;
  // Looks at all rows, also those whose members have left. A feature made of topology 11 and under
  // 12 is thus spent once 11 is removed, although 12 is still a member.
  for (int i = 0; i < RowCount(ints) && !hadTopols; ++i) hadTopols = RowOf(ints, i).isTopol;
  return !HasMember(feature, [&](const Member& member) {
    const FeatureRow row = RowOf(ints, member.label);
    return hadTopols ? row.isTopol : row.isUnder;
  });
}

}  // namespace toolkit

using namespace toolkit;
using kernel::Given;
using kernel::HandOut;
using kernel::OutList;
using kernel::Put;

int KYM_TOPOL_make_feat(int count, const int* topols, const int* labels, int canonicalTopols, int identifier,
                        const KYM_TOPOL_make_feat_o_s* options, int* feature) {
  return ChangeCall(
      "KYM_TOPOL_make_feat",
      [&] {
        // Null labels become an empty list, whatever the count, and Make then reads them as no
        // labels at all.
        const int made = Make(Given(count, topols), Given(labels ? count : 0, labels), canonicalTopols, identifier,
                              kernel::Chosen(options));
        Put(feature, made);
      },
      count, canonicalTopols, identifier);
}

int KYM_FEAT_ask_type(int feature, const KYM_options_s*, int* type) {
  return AskCall(
      "KYM_FEAT_ask_type", [&] { Put(type, FeatureInts(feature)[Type]); }, feature);
}

int KYM_FEAT_ask_identifier(int feature, int* identifier) {
  return AskCall(
      "KYM_FEAT_ask_identifier", [&] { Put(identifier, FeatureInts(feature)[Identifier]); }, feature);
}

int KYM_FEAT_set_identifier(int feature, int identifier, const KYM_options_s*) {
  return ChangeCall(
      "KYM_FEAT_set_identifier",
      [&] {
        FeatureInts(feature);
        SetInt(feature, Identifier, identifier);
      },
      feature, identifier);
}

int KYM_FEAT_ask_topols(int feature, int* count, int** topols, int** labels) {
  // Asks only for the lists that have somewhere to go; roles are never among them.
  const KYM_FEAT_ask_topols_2_o_s wanted{.topols = topols != nullptr, .labels = labels != nullptr, .roles = 0};
  return KYM_FEAT_ask_topols_2(feature, &wanted, count, topols, labels, nullptr);
}

int KYM_FEAT_ask_topols_2(int feature, const KYM_FEAT_ask_topols_2_o_s* options, int* count, int** topols, int** labels,
                          int** roles) {
  return AskCall(
      "KYM_FEAT_ask_topols_2",
      [&] {
        // The three lists are filled in step, so the same index means the same topology in each.
        // They are equally long, and it makes no difference which of them sets the count.
        std::vector<int> lists[3];
        for (const auto& [topol, row] : TopolsOf(feature)) {
          if (!row.isTopol) continue;
          lists[0].push_back(topol);
          lists[1].push_back(row.label);
          // Callers sort the faces of a hole by its segments.
          lists[2].push_back(KindOf(feature) == Kind::Hole ? row.label : row.role);
        }
        const auto wanted = kernel::Chosen(options);
        OutList first(lists[0], count, wanted.topols ? topols : nullptr);
        OutList second(lists[1], count, wanted.labels ? labels : nullptr);
        OutList third(lists[2], count, wanted.roles ? roles : nullptr);
        first.Give(), second.Give(), third.Give();
      },
      feature);
}

int KYM_FEAT_ask_unders(int feature, int* count, int** unders, int** labels) {
  return AskCall(
      "KYM_FEAT_ask_unders",
      [&] {
        std::vector<int> found, ownLabels;
        for (const auto& [under, row] : TopolsOf(feature)) {
          if (!row.isUnder) continue;
          found.push_back(under);
          ownLabels.push_back(row.underLabel);
        }
        OutList first(found, count, unders), second(ownLabels, count, labels);
        first.Give(), second.Give();
      },
      feature);
}

int KYM_FEAT_ask_n_canonical(int feature, const KYM_options_s*, int* topols, int* unders) {
  return AskCall(
      "KYM_FEAT_ask_n_canonical",
      [&] {
        const std::vector<int>& ints = FeatureInts(feature);
        Put(topols, ints[CanonicalTopols]);
        Put(unders, ints[CanonicalUnders]);
      },
      feature);
}

int KYM_FEAT_is_complete(int feature, BX_LOGICAL_t* isComplete) {
  return AskCall(
      "KYM_FEAT_is_complete",
      [&] {
        // Counts distinct labels, not topologies. With a canonical number of 3, topologies
        // labelled 1, 1 and 2 give 2, which is not complete, and those with label 0 add nothing.
        const int labels = static_cast<int>(LabelsOf(TopolsOf(feature)).size());
        Put(isComplete, BX_LOGICAL_t(labels == FeatureInts(feature)[CanonicalTopols]));
      },
      feature);
}

int KYM_FEAT_is_pristine(int feature, BX_LOGICAL_t* isPristine, int* count, int** offending) {
  return AskCall(
      "KYM_FEAT_is_pristine",
      [&] {
        const std::vector<int>& ints = FeatureInts(feature);
        const std::vector<Member> members = MembersOf(feature);
        std::map<int, int> pieces;
        // The code here gives each new member a row of its own, so members that share a number are
        // pieces of one topology. With the numbers 0, 0 and 1 both members of row 0 are offending;
        // unders that share a row are not, unless they are topologies as well.
        for (const Member& member : members) ++pieces[member.label];
        std::vector<int> found;
        for (const Member& member : members)
          if (pieces[member.label] > 1 && RowOf(ints, member.label).isTopol) found.push_back(member.entity);
        HandOut(found, count, offending);
        Put(isPristine, BX_LOGICAL_t(found.empty()));
      },
      feature);
}

int KYM_FEAT_is_dormant(int feature, BX_LOGICAL_t* isDormant) {
  return AskCall(
      "KYM_FEAT_is_dormant", [&] { Put(isDormant, BX_LOGICAL_t(FeatureInts(feature)[IsDormant] != 0)); }, feature);
}

int KYM_FEAT_set_dormant(int feature, BX_LOGICAL_t isDormant) {
  return ChangeCall(
      "KYM_FEAT_set_dormant",
      [&] {
        // Called for its check alone: SetInt must not write into an item that is no feature.
        FeatureInts(feature);
        SetInt(feature, IsDormant, isDormant != 0);
      },
      feature);
}

int KYM_FEAT_delete(int feature) {
  return ChangeCall(
      "KYM_FEAT_delete",
      [&] {
        FeatureInts(feature);
        EraseItem(feature);
      },
      feature);
}

int KYM_FEAT_remove_topols(int feature, int count, const int* topols, const KYM_FEAT_remove_topols_o_s* options) {
  return ChangeCall(
      "KYM_FEAT_remove_topols",
      [&] {
        const auto chosen = kernel::Chosen(options);
        CheckEdges(chosen.edgeCount, chosen.edges);
        // The edges given in the options are only looked up. What is removed depends on the
        // topologies alone.
        RemoveTopols(feature, Given(count, topols));
      },
      feature, count);
}

int KYM_FEAT_restore_topols(int feature, int count, const int* topols, const int* labels,
                            const KYM_FEAT_restore_topols_o_s* options) {
  return ChangeCall(
      "KYM_FEAT_restore_topols",
      [&] {
        const auto chosen = kernel::Chosen(options);
        CheckEdges(chosen.edgeCount, chosen.edges);
        RestoreTopols(feature, Given(count, topols), Given(labels ? count : 0, labels));
      },
      feature, count);
}

int KYM_FEAT_set_unders(int feature, int canonicalUnders, const KYM_FEAT_set_unders_o_s* options) {
  return ChangeCall(
      "KYM_FEAT_set_unders", [&] { SetUnders(feature, canonicalUnders, kernel::Chosen(options)); }, feature,
      canonicalUnders);
}

int KYM_FEAT_ask_holes(int count, const int* features, const KYM_options_s*, int* holes) {
  return AskCall(
      "KYM_FEAT_ask_holes",
      [&] {
        std::vector<int> found;
        for (const int feature : Given(count, features)) {
          FeatureInts(feature);
          // One answer for each feature, in the order given, with 0 for one that is no hole. The
          // caller's array must have room for all of them.
          found.push_back(KindOf(feature) == Kind::Hole ? feature : 0);
        }
        if (holes) std::ranges::copy(found, holes);
      },
      count);
}

int KYM_TOPOL_ask_feats(int topol, int* count, int** features) {
  return AskCall(
      "KYM_TOPOL_ask_feats", [&] { HandOut(FeaturesWith(topol, &FeatureRow::isTopol), count, features); }, topol);
}

int KYM_ENTITY_ask_dependent_feats(int entity, int* count, int** features) {
  return AskCall(
      "KYM_ENTITY_ask_dependent_feats", [&] { HandOut(FeaturesWith(entity, &FeatureRow::isUnder), count, features); },
      entity);
}

int KYM_TOPOL_ask_variational(int topol, int feature, const KYM_options_s*, int* role) {
  return AskCall(
      "KYM_TOPOL_ask_variational",
      [&] {
        FeatureInts(feature);
        const FeatureRow row = RowIn(feature, FeatureInts(feature), topol);
        // An entity that is only an under of the feature is refused like one that is no member.
        Require(row.isTopol, KYM::Error::NotInFeature);
        Put(role, row.role);
      },
      topol, feature);
}

int KYM_PART_find_feats(int body, int identifier, int* count, int** features) {
  return AskCall(
      "KYM_PART_find_feats",
      [&] {
        const bool canHoldAny = HasAnyItem(Kind::Feature) || HasAnyItem(Kind::Hole);
        const auto isWanted = [&](int group) {
          return canHoldAny && (IsItemOf(group, Kind::Feature, identifier) || IsItemOf(group, Kind::Hole, identifier));
        };
        const kernel::Model& model = kernel::TheModel();
        const kernel::Items groups(model, kernel::kGroups, model.Get<kernel::Body>(body));
        // Without a place for the list the features are only counted, and no list is built.
        if (!features) {
          int found = 0;
          for (const int group : groups) found += isWanted(group);
          return Put(count, found);
        }
        std::vector<int> found;
        for (const int group : groups)
          if (isWanted(group)) found.push_back(group);
        HandOut(found, count, features);
      },
      body, identifier);
}
