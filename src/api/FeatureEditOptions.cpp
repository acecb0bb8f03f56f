/*
 * Makes, fills and reads the options objects that the entries for making and editing features look
 * up by tag. The host creates one, sets its lists through the setters here, and passes its tag to
 * the entry that does the work, which reads the settings back. Access to an existing object runs
 * through ChangeOptions, which is given the tag, the code for unknown options and a function to
 * apply to the object found. Lists of faces that come with labels are checked for pairing before
 * they are stored.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "api/Entries.h"
#include "api/OptionsObjects.h"
#include "features/FeatureEditOptions.h"

namespace VOVERAD019::Implementation {
namespace {

// Whether these can be unders, each with its label.
bool AreLabelledFaces(const Array<int>& entities, const Array<int>& labels) {
  // Two empty arrays pass, so a host can set an empty list. Two faces with one label fail on the
  // count, before the kernel is asked about any entity.
  BXUtils kernel;
  return entities.GetSize() == labels.GetSize() &&
         std::ranges::all_of(entities, [&kernel](int entity) { return kernel.EntityIsFace(entity); });
}

// The list is chosen by a pointer to a member of the settings, so one body serves the getters that
// hand out a single list. They pass through ChangeOptions like the setters, but the function sees
// the object as const.
template <class Options, class Settings>
void GetList(EntryHandle& handle, int options, std::vector<int> Settings::*list, Array<int>& tags, ResultType& result) {
  ChangeOptions<Options>(handle, result, options, kUnknownFeatureOptions,
                         [&](const Options& found) { ToHost(found.GetSettings().*list, &tags); });
}

// For lists of entity tags that need no labels. The setter is passed as a pointer to a member
// function, and the tags go to ChangeOptions a second time, after the function, because they name
// entities; plain labels are not passed on that way.
template <class Options>
void SetEntities(EntryHandle& handle, int options, void (Options::*set)(const std::vector<int>&),
                 const Array<int>& tags, ResultType& result) {
  ChangeOptions<Options>(
      handle, result, options, kUnknownFeatureOptions, [&](Options& found) { (found.*set)(FromHost(tags)); }, tags);
}

}  // namespace

// Making.

int CreateMakeFeatureOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<MakeFeatureOptions>(handle, result);
}

void MakeFeatureOptionsSetType(EntryHandle& handle, int options, FeatureType type, ResultType& result) {
  ChangeOptions<MakeFeatureOptions>(handle, result, options, kUnknownFeatureOptions,
                                    [type](MakeFeatureOptions& found) { found.SetType(type); });
}

void MakeFeatureOptionsSetUnders(EntryHandle& handle, int options, const Array<int>& underFaces,
                                 const Array<int>& underLabels, int canonicalUnders, ResultType& result) {
  ChangeOptions<MakeFeatureOptions>(
      handle, Cleared(result), options, kUnknownFeatureOptions,
      [&](MakeFeatureOptions& found) {
        // Faces and labels are stored together or not at all. On a mismatch the options keep the
        // unders they had, and the code is written to the caller's result from inside the
        // function.
        if (AreLabelledFaces(underFaces, underLabels)) {
          found.SetUnders(FromHost(underFaces), FromHost(underLabels), canonicalUnders);
        } else {
          result = ResultTypeNotFound;
        }
      },
      underFaces);
}

void MakeFeatureOptionsSetVariationalLabels(EntryHandle& handle, int options, const Array<int>& labels,
                                            const Array<FeatureLabelVariationalType>& types, ResultType& result) {
  ChangeOptions<MakeFeatureOptions>(handle, result, options, kUnknownFeatureOptions, [&](MakeFeatureOptions& found) {
    std::vector<int> variational;
    // Labels and types pair up by index, and what the longer array has left over is ignored.
    // Labels 4, 5, 6 with two types, of which only the first is to remain variational, give just
    // 4. MakeFeature later spares the references of topologies with such labels.
    for (int i = 0; i < std::min(labels.GetSize(), types.GetSize()); ++i) {
      if (types[i] == FeatureLabelVariationalTypeRemainVariational) variational.push_back(labels[i]);
    }
    found.SetVariationalLabels(variational);
  });
}

// Changing unders.

int CreateFeatureSetUndersOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<FeatureSetUndersOptions>(handle, result);
}

void FeatureSetUndersOptionsSetDeleteLabels(EntryHandle& handle, int options, const Array<int>& tags,
                                            ResultType& result) {
  // Not by way of SetEntities, since these are labels and not entities. CheckNewUnders treats an
  // under as deleted if its label is in this list or its tag is in the one for deleted unders.
  ChangeOptions<FeatureSetUndersOptions>(
      handle, result, options, kUnknownFeatureOptions,
      [&](FeatureSetUndersOptions& found) { found.SetDeleteLabels(FromHost(tags)); });
}

void FeatureSetUndersOptionsGetDeleteLabels(EntryHandle& handle, int options, Array<int>& tags, ResultType& result) {
  GetList<FeatureSetUndersOptions>(handle, options, &FeatureSetUndersSettings::deletedLabels, tags, result);
}

void FeatureSetUndersOptionsSetDeleteUnders(EntryHandle& handle, int options, const Array<int>& tags,
                                            ResultType& result) {
  SetEntities(handle, options, &FeatureSetUndersOptions::SetDeleteUnders, tags, result);
}

void FeatureSetUndersOptionsGetDeleteUnders(EntryHandle& handle, int options, Array<int>& tags, ResultType& result) {
  GetList<FeatureSetUndersOptions>(handle, options, &FeatureSetUndersSettings::deletedUnders, tags, result);
}

void FeatureSetUndersOptionsSetNewUnders(EntryHandle& handle, int options, const Array<int>& newUnders,
                                         const Array<int>& companions, ResultType& result) {
  ChangeOptions<FeatureSetUndersOptions>(
      handle, result, options, kUnknownFeatureOptions,
      [&](FeatureSetUndersOptions& found) {
        // As for making a feature, a face without a label, or an entity that is not a face, leaves
        // the earlier list in place and answers with a code.
        if (AreLabelledFaces(newUnders, companions)) {
          found.SetNewUnders(FromHost(newUnders), FromHost(companions));
        } else {
          result = ResultTypeNotFound;
        }
      },
      newUnders);
}

void FeatureSetUndersOptionsGetNewUnders(EntryHandle& handle, int options, Array<int>& newUnders,
                                         Array<int>& companions, ResultType& result) {
  ChangeOptions<FeatureSetUndersOptions>(handle, result, options, kUnknownFeatureOptions,
                                         [&](const FeatureSetUndersOptions& found) {
                                           // With a code already in result, both arrays stay as
                                           // the host passed them, so it does not get one list
                                           // without the other.
                                           if (result) return;
                                           ToHost(found.GetSettings().newUnders, &newUnders);
                                           ToHost(found.GetSettings().newLabels, &companions);
                                         });
}

// Taking topologies out and putting them back.

int CreateFeatureRemoveTopolsOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<FeatureRemoveTopolsOptions>(handle, result);
}

void FeatureRemoveTopolsOptionsSetBoundaryEdges(EntryHandle& handle, int options, const Array<int>& tags,
                                                ResultType& result) {
  // Stored as the edges of the settings, which FeatureRemoveTopols passes on with the topologies
  // to be taken out.
  SetEntities(handle, options, &FeatureRemoveTopolsOptions::SetBoundaryEdges, tags, result);
}

void FeatureRemoveTopolsOptionsGetBoundaryEdges(EntryHandle& handle, int options, Array<int>& tags,
                                                ResultType& result) {
  GetList<FeatureRemoveTopolsOptions>(handle, options, &FeatureRemoveTopolsSettings::edges, tags, result);
}

int CreateFeatureRestoreTopolsOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<FeatureRestoreTopolsOptions>(handle, result);
}

void FeatureRestoreTopolsOptionsSetNonBoundaryEdges(EntryHandle& handle, int options, const Array<int>& tags,
                                                    ResultType& result) {
  // The settings for restoring call their list edges as well, but here it holds the edges that are
  // not boundaries. The two kinds of options are separate types, so one cannot be looked up as the
  // other.
  SetEntities(handle, options, &FeatureRestoreTopolsOptions::SetNonBoundaryEdges, tags, result);
}

void FeatureRestoreTopolsOptionsGetNonBoundaryEdges(EntryHandle& handle, int options, Array<int>& tags,
                                                    ResultType& result) {
  GetList<FeatureRestoreTopolsOptions>(handle, options, &FeatureRestoreTopolsSettings::edges, tags, result);
}

}  // namespace VOVERAD019::Implementation
