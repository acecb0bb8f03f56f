// Whether a contour flange could be made beside those that are there.

#include <algorithm>
#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/InputChecks.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019::Implementation {
namespace {

using Column = std::vector<Reference*>;

// Picks the contour flanges out of the objects that use this reference. The cast gives null for
// other kinds, so a reference without a flange yields an empty list, which the all_of tests below
// accept.
std::vector<const ContourFlange*> GetFlanges(const Reference& reference) {
  std::vector<const ContourFlange*> flanges;
  for (const Object* const user : reference.GetObjects()) {
    if (const auto* const flange = dynamic_cast<const ContourFlange*>(user)) flanges.push_back(flange);
  }
  return flanges;
}

// One matching column is enough, and a flange without columns stands on nothing.
bool StandsOn(const ContourFlange& flange, int plate) {
  for (int column = 0; column < flange.GetColumnCount(); ++column) {
    if (flange.GetColumnBasePlate(column) == plate) return true;
  }
  return false;
}

// Others may only stand on it.
bool IsFreePlate(Interaction& interaction, int plate) {
  // Looks at the plate's layer faces rather than just the face in the grid, since a flange may be
  // tied to the plate through another of them.
  for (const int face : KYMUtils::AskPlateLayerFaces(BaseOf(interaction).GetInterfaceVersion(), plate)) {
    for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, face)) {
      const auto isBase = [&](const ContourFlange* flange) { return flange->IsBaseFaceReference(reference); };
      if (!std::ranges::all_of(GetFlanges(*reference), isBase)) return false;
    }
  }
  return true;
}

// The last column of an open flange may be the first or last one of another open flange, row by row.
class SharedColumn {
 public:
  SharedColumn(Interaction& interaction, int rows) : interaction_(interaction), rows_(rows) {}

  // Goes from row 0 upwards, and that order matters: row 0 may set flange_ and column_, and later
  // rows are held against them. One object therefore serves one column.
  bool Take(const Column& column) {
    for (std::size_t row = 0; row < column.size(); ++row) {
      const int plate = BaseOf(interaction_).Model()->FaceGetPlate(column[row]->GetEntityTag());
      const std::vector<const ContourFlange*> flanges = GetFlanges(*column[row]);
      // On row 0 flange_ is still null, so a plate without flanges passes. Once a flange is
      // shared, a later row without one means the columns have parted.
      if (flanges.empty() && flange_) return false;
      const bool isTaken = row == 0 ? TakeFirst(flanges, plate) : TakeNext(flanges, plate, static_cast<int>(row));
      if (!isTaken) return false;
    }
    return true;
  }

 private:
  bool TakeFirst(const std::vector<const ContourFlange*>& flanges, int plate) {
    // A flange that has the plate as a base passes. Otherwise the plate must be row 0 of its first
    // or last column, in an open flange with as many rows. With 4 columns, last is 3, so columns 0
    // and 3 can be shared while 1 and 2 refuse.
    return std::ranges::all_of(flanges, [&](const ContourFlange* flange) {
      const int last = flange->GetColumnCount() - 1;
      for (int column = 0; column <= last; ++column) {
        if (flange->GetColumnBasePlate(column) == plate) return true;
        if (flange_ || flange->GetPlate(column, 0) != plate) continue;
        if (!flange->GetIsOpen() || (column != 0 && column != last) || flange->GetNumRows() != rows_) return false;
        flange_ = flange;
        column_ = column;
      }
      // Reached when no column stands on the plate. A second flange is refused here, as just one
      // can be shared.
      return flange == flange_;
    });
  }
  bool TakeNext(const std::vector<const ContourFlange*>& flanges, int plate, int row) const {
    // The range test comes before GetPlate because this column can be longer than rows_, which the
    // query takes from its front column. With 2 rows there and 3 in the back column, row 2 is
    // refused without a lookup.
    if (flange_ && (row >= flange_->GetNumRows() || flange_->GetPlate(column_, row) != plate)) return false;
    return std::ranges::all_of(
        flanges, [&](const ContourFlange* flange) { return flange == flange_ || StandsOn(*flange, plate); });
  }

  Interaction& interaction_;
  const int rows_;
  const ContourFlange* flange_ = nullptr;
  int column_ = 0;
};

bool AreReferences(const Interaction& interaction, const Array<int>& tags) {
  return std::ranges::all_of(tags, [&](int tag) { return Find<Reference>(interaction, tag); });
}

}  // namespace

void QueryContourFlangeDataIsValid(Interface& iface, const Array<Array<int>>& faceGrid,
                                   const Array<Array<int>>& thicknessReferences, const Array<int>& baseReferences,
                                   bool isOpen, ResultType& result) {
  Answer(iface, result, [&](Interaction& interaction) {
    std::vector<Column> columns;
    for (const Array<int>& tags : faceGrid) {
      Column& column = columns.emplace_back();
      for (const int tag : tags) {
        auto* const reference = Find<Reference>(interaction, tag);
        const int face = reference ? reference->GetEntityTag() : 0;
        // A tag without a reference goes through this test as 0. FaceGetPlate is asked only about
        // faces, and the references stored below all lie on a plate.
        if (!BXUtils().EntityIsFace(face) || !BaseOf(interaction).Model()->FaceGetPlate(face)) return false;
        column.push_back(reference);
      }
    }
    const std::size_t ends = isOpen ? 1 : 0;
    for (std::size_t i = ends; i + 1 + ends < columns.size(); ++i) {
      for (const Reference* const reference : columns[i]) {
        if (!IsFreePlate(interaction, BaseOf(interaction).Model()->FaceGetPlate(reference->GetEntityTag())))
          return false;
      }
    }
    if (isOpen && !columns.empty()) {
      const int rows = static_cast<int>(columns.front().size());
      // Each end gets its own SharedColumn, so the two may join different flanges.
      if (!SharedColumn(interaction, rows).Take(columns.front())) return false;
      if (!SharedColumn(interaction, rows).Take(columns.back())) return false;
    }
    const auto areReferences = [&](const Array<int>& tags) { return AreReferences(interaction, tags); };
    return std::ranges::all_of(thicknessReferences, areReferences) && areReferences(baseReferences);
  });
}

}  // namespace VOVERAD019::Implementation
