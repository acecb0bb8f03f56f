/*
 * Writes bodies to a text or binary file and reads them back. Both directions run through the same
 * descriptions of geometry and records, which hand over their parts by reference: Output appends
 * them, Input fills them. After a heading and a line with size and checksum come the attribute
 * definitions, the geometry and then the bodies, which name the first two by number. Writing
 * therefore does the bodies first and puts them last. Reading puts each body into the model,
 * simplifies and checks it, and answers a file that does not fit with BadFile.
 */
#include "kernel/operations/PartFile.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <limits>
#include <map>

#include "kernel/geometry/Beside.h"
#include "kernel/model/Call.h"
#include "kernel/model/CheckLinks.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Describe.h"
#include "kernel/model/Session.h"
#include "kernel/topology/Check.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Shells.h"

namespace kernel {

namespace {

constexpr const char* kSignature = "BXMODEL";
constexpr int kVersion = 1;   // that is written; all up to it are read
constexpr int kMaxDepth = 8;  // of geometry made from other geometry
// No body comes near it by being worked on, and one that is read can be worked on as long again.
constexpr int kMaxIdent = std::numeric_limits<int>::max() / 2;

void RequireSound(bool holds) { Require(holds, BX::Error::BadFile); }

// The multiplication after each byte makes the sum depend on the order of the bytes as well. The
// cast to unsigned char keeps it the same on platforms where char is signed, and unsigned overflow
// wraps by the rules of the language.
std::uint64_t ChecksumOf(std::string_view bytes) {
  std::uint64_t sum = 14695981039346656037u;
  for (const char byte : bytes) sum = (sum ^ static_cast<unsigned char>(byte)) * 1099511628211u;
  return sum;
}

// What both directions share: composed values are told by their parts, given by reference to write or to fill.
template <class Own>
class Archive {
 public:
  // The fold over the comma goes from left to right, so the order of the arguments is the order in
  // the file. Self() picks the One of the derived class; composed types come back here through its
  // using declaration.
  template <class... T>
  void Values(T&... values) {
    (Self().One(values), ...);
  }
  template <class... T>
  void Tags(T&... tags) {
    (Tag(tags), ...);
  }
  template <class... T>
  void Ends(T&... ends) {
    (Self().One(ends), ...);
    // The smallest int is shut out in both directions: it is the one value that cannot be negated
    // without overflow.
    RequireSound(((ends > std::numeric_limits<int>::min()) && ...));
  }

 protected:
  void One(Vec3& v) { Values(v.x, v.y, v.z); }
  void One(Pole& p) { Values(p.x, p.y, p.z, p.w); }
  void One(Knots& k) { Values(k.degree, k.values, k.periodic); }
  void One(BCurveTokens& t) { Values(t.form, t.knotType, t.selfIntersection, t.hasWeights); }
  void One(Definition& d) { Values(d.name, d.attributeClass, d.owners, d.fieldTypes, d.fieldNames); }

 private:
  Own& Self() { return static_cast<Own&>(*this); }
  void Tag(int& tag) { Self().One(tag); }
  void Tag(List& list) { Tags(list.first, list.last); }
  void Tag(Links& links) { Tags(links.previous, links.next); }
};

// The value must hold this very kind. That is sure when writing, as the class number was asked
// from the same object.
template <class Kind>
const Kind& KindOf(const GeometryValue& value) {
  if constexpr (std::is_base_of_v<Curve, Kind>) {
    return *As<Kind>(std::get<CurvePtr>(value));
  } else {
    return *As<Kind>(std::get<SurfacePtr>(value));
  }
}

// A kind of geometry by what it is made of: taken from the value and written, or read and made.
template <class Kind, class A, class Take, class Make>
void DescribeKind(A& a, GeometryValue& value, const Take& take, const Make& make) {
  // The tuple that take answers fixes three things at once: the types to read, their order in the
  // file and the arguments of make. For a circle these are frame and radius, then
  // MakeCircle(frame, radius). Another order in take would misread files that are already written.
  decltype(take(std::declval<const Kind&>())) parts;
  if constexpr (!A::kReads) parts = take(KindOf<Kind>(value));
  std::apply([&](auto&... part) { a.Values(part...); }, parts);
  if constexpr (A::kReads) {
    const auto made = std::apply(make, parts);
    // A maker that answers null, or geometry of another class than the file named, makes the file
    // bad.
    RequireSound(made && made->Class() == Kind::kClass);
    value = made;
  }
}

// Whether a curve runs beside a surface, or at a distance, from each of its knots to the next one: sound ones are off
// by far less, and where a number is damaged they leave it between the few places that are looked at for soundness.
bool RunsBeside(const Curve& curve, const Interval& within, const Surface& surface, double away = 0) {
  constexpr double kAside = 1e-3;  // of the way from knot to knot
  const std::vector<double> steps = curve.Steps(within);
  Beside beside(surface);
  for (std::size_t i = 1; i < steps.size(); ++i) {
    const Interval piece{steps[i - 1], steps[i]};
    // The allowance grows with the distance between knots: for knots 50 apart it is 0.05 on top of
    // kLinear. Each piece is looked at from its start and at 0.3 and 0.7 of its way; its end is
    // the start of the next one.
    const double most = kLinear + kAside * Distance(curve.Point(piece.low), curve.Point(piece.high));
    for (const double share : {0.0, 0.3, 0.7}) {
      const Vec3 p = curve.Point(piece.At(share));
      if (!(away == 0 ? beside.IsWithin(p, most) : std::abs(surface.DistanceTo(p) - away) < most)) return false;
    }
  }
  return true;
}

// The chart is stored in the file next to the two surfaces, so damage to either shows as a chart
// that leaves them. Null makes DescribeKind refuse the file.
CurvePtr ReadIntersectionCurve(const SurfacePtr& a, const SurfacePtr& b, const CurvePtr& chart) {
  const CurvePtr curve = MakeIntersectionCurve(a, b, chart);
  const auto isBeside = [&](const SurfacePtr& surface) { return RunsBeside(*chart, chart->Parameters(), *surface); };
  return curve && isBeside(a) && isBeside(b) ? curve : nullptr;
}

// The spine must keep the size of radiusA as its distance from both surfaces. A blend that could
// not be made is passed on as null, which DescribeKind refuses; the distances are not measured
// then.
SurfacePtr ReadBlend(const SurfacePtr& a, const SurfacePtr& b, double radiusA, double radiusB, const CurvePtr& spine) {
  const auto keepsAway = [&](const SurfacePtr& surface) {
    return RunsBeside(*spine, spine->Parameters().Finite(), *surface, std::abs(radiusA));
  };
  const SurfacePtr blend = MakeBlendAlong(a, b, radiusA, radiusB, spine);
  return !blend || (keepsAway(a) && keepsAway(b)) ? blend : nullptr;
}

// Used in both directions: when writing, cls comes from the value, when reading, from the file,
// and value is empty until the kind has made it. A class without a case is refused.
template <class A>
void DescribeGeometry(A& a, int cls, GeometryValue& value) {
  const auto round = [](const auto& g) { return std::tuple(g.frame, g.radius); };
  switch (cls) {
    case BX_CLASS_line:
      return DescribeKind<Line>(
          a, value, [](auto& g) { return std::tuple(g.position, g.direction); }, MakeLine);
    case BX_CLASS_circle:
      return DescribeKind<Circle>(a, value, round, MakeCircle);
    case BX_CLASS_ellipse:
      return DescribeKind<Ellipse>(
          a, value, [](auto& g) { return std::tuple(g.frame, g.major, g.minor); }, MakeEllipse);
    case BX_CLASS_bcurve:
      return DescribeKind<BCurve>(
          a, value, [](auto& g) { return std::tuple(g.knots, g.poles, g.tokens); }, MakeBCurve);
    case BX_CLASS_icurve:
      // The chart is turned into a plain CurvePtr, since Input looks for exactly that type among
      // the geometry it has read.
      return DescribeKind<IntersectionCurve>(
          a, value, [](auto& g) { return std::tuple(g.a, g.b, CurvePtr(g.chart)); }, ReadIntersectionCurve);
    case BX_CLASS_plane:
      return DescribeKind<Plane>(
          a, value, [](auto& g) { return std::tuple(g.frame); }, MakePlane);
    case BX_CLASS_cyl:
      return DescribeKind<Cylinder>(a, value, round, MakeCylinder);
    case BX_CLASS_cone:
      return DescribeKind<Cone>(
          a, value, [](auto& g) { return std::tuple(g.frame, g.radius, g.halfAngle); }, MakeCone);
    case BX_CLASS_sphere:
      return DescribeKind<Sphere>(a, value, round, MakeSphere);
    case BX_CLASS_torus:
      return DescribeKind<Torus>(
          a, value, [](auto& g) { return std::tuple(g.frame, g.major, g.minor); }, MakeTorus);
    case BX_CLASS_bsurf:
      return DescribeKind<BSurface>(
          a, value, [](auto& g) { return std::tuple(g.u, g.v, g.poles, g.form); }, MakeBSurface);
    case BX_CLASS_swept:
      return DescribeKind<SweptSurface>(
          a, value, [](auto& g) { return std::tuple(g.profile, g.direction); }, MakeSwept);
    case BX_CLASS_spun:
      return DescribeKind<SpunSurface>(
          a, value, [](auto& g) { return std::tuple(g.profile, g.frame.origin, g.frame.z); }, MakeSpun);
    case BX_CLASS_offset:
      return DescribeKind<OffsetSurface>(
          a, value, [](auto& g) { return std::tuple(g.under, g.distance); }, MakeOffset);
    case BX_CLASS_blendsf:
      return DescribeKind<BlendSurface>(
          a, value, [](auto& g) { return std::tuple(g.surfaces[0], g.surfaces[1], g.radii[0], g.radii[1], g.spine); },
          ReadBlend);
    default:
      RequireSound(false);
  }
}

// What lies in a body, each with the number that names its kind in files.
const std::pair<int, Record> kKinds[] = {
    {BX_CLASS_body, Body()},     {BX_CLASS_region, Region()}, {BX_CLASS_shell, Shell()}, {BX_CLASS_face, Face()},
    {BX_CLASS_loop, Loop()},     {BX_CLASS_fin, Fin()},       {BX_CLASS_edge, Edge()},   {BX_CLASS_vertex, Vertex()},
    {BX_CLASS_geom, Geometry()}, {BX_CLASS_group, Group()},   {1, Membership()},         {BX_CLASS_attrib, Attribute()},
};

// Appends to bytes_. What belongs to geometry is moved over to geometry_ as soon as it is
// complete, so bytes_ holds the bodies or definitions at hand.
class Output : public Archive<Output> {
 public:
  static constexpr bool kReads = false;
  explicit Output(bool asText) : asText_(asText) {}

  using Archive::One;
  void One(int& value) {
    if (asText_) return Text(value);
    // Lowest byte first, whatever the machine does: 258 becomes 2, 1, 0, 0. The cast to unsigned
    // gives negative values defined bits.
    for (int shift = 0; shift < 32; shift += 8) bytes_ += static_cast<char>(static_cast<unsigned>(value) >> shift);
  }
  void One(double& value) {
    if (asText_) return Text(value);
    const auto bits = std::bit_cast<std::uint64_t>(value);
    for (int shift = 0; shift < 64; shift += 8) bytes_ += static_cast<char>(bits >> shift);
  }
  void One(bool& value) {
    int number = value;
    One(number);
  }
  // The length goes ahead, so a text may itself hold spaces and line ends: "a b" is written as "3
  // a b " in a text file.
  void One(std::string& value) {
    int length = static_cast<int>(value.size());
    One(length);
    bytes_ += value;
    if (asText_) bytes_ += ' ';
  }
  template <class T>
  void One(std::vector<T>& list) {
    int count = static_cast<int>(list.size());
    One(count);
    for (T& item : list) One(item);
  }
  // The third axis follows from the other two and is not written.
  void One(Frame& frame) { Values(frame.origin, frame.z, frame.x); }
  void One(CurvePtr& curve) { Shared(curve); }
  void One(SurfacePtr& surface) { Shared(surface); }
  void One(GeometryValue& value) {
    // The index in the variant tells the reader what follows, so the order of its alternatives is
    // part of the file format.
    int kind = static_cast<int>(value.index());
    One(kind);
    std::visit([&](auto& own) { One(own); }, value);
  }
  // Addresses mean nothing to who reads them.
  void One(Pointers&) {}
  void One(std::monostate&) {}
  // A null list and an empty one both give the count 0 and are read back as null. A field without
  // a value is written as a default FieldValue and comes back as that.
  void One(std::shared_ptr<const Fields>& fields) {
    int count = fields ? static_cast<int>(fields->size()) : 0;
    One(count);
    for (int i = 0; i < count; ++i) {
      FieldValue value = (*fields)[i] ? *(*fields)[i] : FieldValue();
      int kind = static_cast<int>(value.index());
      One(kind);
      std::visit([&](auto& own) { One(own); }, value);
    }
  }

  // A line of text for each entity.
  void EndLine() {
    // The last separator becomes the line end, so something must have been written before. A
    // binary file has no lines.
    if (asText_) bytes_.back() = '\n';
  }
  // Curves and surfaces are written once, before all that use them.
  std::string TakeGeometry() {
    // To be called once the bodies are written, for only then is the number of geometries known.
    // bytes_ is set aside and put back, because One can write the count nowhere else.
    std::string all = std::exchange(bytes_, {});
    int count = static_cast<int>(numbers_.size());
    One(count);
    EndLine();
    return std::exchange(bytes_, std::move(all)) + geometry_;
  }
  std::string Take() { return std::exchange(bytes_, {}); }

 private:
  template <class Number>
  void Text(Number value) {
    // The shortest digits that give the same double when read again, so a text file loses nothing.
    // They take at most 24 characters.
    char digits[32];
    bytes_.append(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
    bytes_ += ' ';
  }
  template <class Pointer>
  void Shared(const Pointer& pointer) {
    int number = NumberOf(pointer);
    One(number);
  }
  // Numbers start at 1 and go by address: shared geometry is written once, equal but separate
  // objects each for themselves. The pointer must not be null, and its object has to live until
  // writing is done, or another one at its address would pass for it.
  template <class Pointer>
  int NumberOf(const Pointer& pointer) {
    if (const auto known = numbers_.find(pointer.get()); known != numbers_.end()) return known->second;
    // Geometry may name other geometry, which comes back here while this one is half written. Each
    // level sets the text around it aside, so the inner one is complete in geometry_ first.
    std::string around = std::exchange(bytes_, {});
    int cls = pointer->Class();
    GeometryValue value = pointer;
    One(cls);
    DescribeGeometry(*this, cls, value);
    EndLine();
    geometry_ += std::exchange(bytes_, std::move(around));
    // Taken after the description, so parts have smaller numbers than what is made of them. An
    // offset of a sphere gives the sphere 1 and the offset 2, and the reader finds 1 already
    // there.
    const int number = static_cast<int>(numbers_.size()) + 1;
    return numbers_[pointer.get()] = number;
  }

  bool asText_;
  std::string bytes_, geometry_;
  std::map<const void*, int> numbers_;
};

// Takes the bytes from the front of rest_ and refuses the file when they run out. It holds a view,
// so the bytes must outlive it.
class Input : public Archive<Input> {
 public:
  static constexpr bool kReads = true;
  Input(std::string_view bytes, bool isText) : isText_(isText), rest_(bytes) {}

  using Archive::One;
  void One(int& value) {
    if (isText_) return Text(value);
    value = static_cast<int>(Bits(4));
  }
  void One(double& value) {
    if (isText_) {
      Text(value);
    } else {
      value = std::bit_cast<double>(Bits(8));
    }
    // Infinity and NaN can be spelled in both forms of the file. A NaN would fail each comparison
    // in later checks, or slip through those that ask the other way round.
    RequireSound(std::isfinite(value));
  }
  void One(bool& value) {
    int number = 0;
    One(number);
    RequireSound(number == 0 || number == 1);
    value = number == 1;
  }
  void One(std::string& value) {
    const int length = Count();
    value = Piece(length);
    if (isText_) Piece(1);
  }
  template <class T>
  void One(std::vector<T>& list) {
    // Count is bounded by the bytes left, so a damaged number cannot ask for memory out of
    // proportion to the file.
    list.resize(Count());
    for (T& item : list) One(item);
  }
  void One(Frame& frame) {
    Vec3 origin, axis, reference;
    Values(origin, axis, reference);
    const auto isUnit = [](const Vec3& v) { return std::abs(Dot(v, v) - 1) < kLinear; };
    // Checked on what was read, before the Frame is built from it: both directions of unit length
    // and square to each other, within kLinear.
    RequireSound(isUnit(axis) && isUnit(reference) && std::abs(Dot(axis, reference)) < kLinear);
    frame = Frame(origin, axis, reference);
  }
  void One(CurvePtr& curve) { Shared(curve); }
  void One(SurfacePtr& surface) { Shared(surface); }
  void One(GeometryValue& value) { Variant(value); }
  void One(Pointers&) {}
  void One(std::monostate&) {}
  void One(std::shared_ptr<const Fields>& fields) {
    Fields read(Count());
    for (auto& field : read) {
      FieldValue value;
      Variant(value);
      field = std::make_shared<const FieldValue>(std::move(value));
    }
    if (!read.empty()) fields = std::make_shared<const Fields>(std::move(read));
  }

  // Every item takes a byte at least, so a count beyond the bytes left is damaged.
  int Count() {
    int count = 0;
    One(count);
    RequireSound(count >= 0 && static_cast<std::size_t>(count) <= rest_.size());
    return count;
  }
  void ReadGeometry() {
    for (int left = Count(); left > 0; --left) {
      int cls = 0;
      One(cls);
      // Shared raises depth_ to that of the deepest geometry named by this one, and the step below
      // adds its own level: a sphere has 1, its offset 2, an offset of that 3. Beyond kMaxDepth
      // the file is refused.
      depth_ = 0;
      GeometryValue value;
      DescribeGeometry(*this, cls, value);
      RequireSound(++depth_ <= kMaxDepth);
      // Stored only when complete, so geometry can name what came before it but never itself, and
      // no cycles arise.
      geometry_.push_back({std::move(value), depth_});
    }
  }
  bool IsAtEnd() const { return rest_.empty(); }

 private:
  std::string_view Piece(std::size_t length) {
    RequireSound(length <= rest_.size());
    const std::string_view piece = rest_.substr(0, length);
    rest_.remove_prefix(length);
    return piece;
  }
  std::uint64_t Bits(int bytes) {
    std::uint64_t bits = 0;
    int shift = 0;
    for (const char byte : Piece(bytes)) bits |= std::uint64_t(static_cast<unsigned char>(byte)) << shift, shift += 8;
    return bits;
  }
  template <class Number>
  void Text(Number& value) {
    // from_chars skips no leading blanks and reports numbers out of range as errors, so exactly
    // one separator may stand between values. Space and line end count the same here.
    const auto [end, error] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), value);
    RequireSound(error == std::errc());
    rest_.remove_prefix(end - rest_.data());
    const std::string_view separator = Piece(1);
    RequireSound(separator == " " || separator == "\n");
  }
  template <class Pointer>
  void Shared(Pointer& pointer) {
    int number = 0;
    One(number);
    // 1 names the first geometry; 0 and numbers not yet reached are refused, and so is a surface
    // where a curve is due.
    RequireSound(number > 0 && number <= static_cast<int>(geometry_.size()));
    const auto& [value, depth] = geometry_[number - 1];
    RequireSound(std::holds_alternative<Pointer>(value));
    pointer = std::get<Pointer>(value);
    depth_ = std::max(depth_, depth);
  }
  template <std::size_t I = 0, class... T>
  void Variant(std::variant<T...>& value, int kind = -1) {
    if constexpr (I == 0) One(kind);
    if constexpr (I < sizeof...(T)) {
      if (kind != I) return Variant<I + 1>(value, kind);
      One(value.template emplace<I>());
    } else {
      RequireSound(false);
    }
  }

  bool isText_;
  std::string_view rest_;
  std::vector<std::pair<GeometryValue, int>> geometry_;  // with its depth
  int depth_ = 0;                                        // of the deepest geometry named since it was 0
};

// The place of each attribute definition in the file.
class DefinitionTable {
 public:
  int PlaceOf(int tag) {
    const auto [at, isNew] = places_.try_emplace(tag, static_cast<int>(definitions.size()));
    if (isNew) definitions.push_back(TheSession().definitions.Get(tag));
    return at->second;
  }
  std::vector<Definition> definitions;

 private:
  std::map<int, int> places_;
};

std::string WriteBodies(Output& out, std::span<const int> bodies) {
  DefinitionTable table;
  std::vector<int> each;
  for (const int body : bodies) {
    // A body that is named twice is written once, at its first place.
    if (std::ranges::find(each, body) == each.end()) each.push_back(body);
  }
  int count = static_cast<int>(each.size());
  out.One(count);
  out.EndLine();
  for (const int body : each) {
    std::vector<Record> records = TakeContent(body);
    count = static_cast<int>(records.size());
    out.One(count);
    out.EndLine();
    for (Record& record : records) {
      if (Attribute* attribute = std::get_if<Attribute>(&record)) {
        // This changes the record taken for writing. ResolveDefinition turns the place back into a
        // tag when the file is read.
        attribute->definition = table.PlaceOf(attribute->definition);
      }
      // The result is used without a look at the end, so each alternative of Record needs its line
      // in kKinds.
      int kind = std::ranges::find(kKinds, record.index(), [](auto& k) { return k.second.index(); })->first;
      out.One(kind);
      Describe(out, record);
      out.EndLine();
    }
  }
  // The bodies had to go first, since writing them is what fills the table and the geometry. In
  // the file they come last, because the reader needs both beforehand.
  const std::string written = out.Take();
  count = static_cast<int>(table.definitions.size());
  out.One(count);
  out.EndLine();
  for (Definition& definition : table.definitions) {
    out.One(definition);
    out.EndLine();
  }
  const std::string definitions = out.Take();
  return definitions + out.TakeGeometry() + written;
}

bool IsLabelType(int type) {
  return type == BX::BodyType::Minimum || type == BX::BodyType::Wire || type == BX::BodyType::General;
}

// Faults of single edges that wires may have while they are worked on.
bool IsForgiven(const BX_FAULT_s& fault) {
  return fault.state == BX::Fault::NoCurve || fault.state == BX::Fault::NoLength;
}

// Other systems have written planes, cylinders, lines and circles as splines, too, or with fewer decimals than this one
// compares. Where one does not fit, all stay.
void MakePlain(int body) {
  // Works on copies of one net, so an attempt that CommitNet turns down leaves nothing behind for
  // the next. The settled forms are tried first, then the plain ones as found.
  const Model& model = TheModel();
  const std::vector<int> faces = TagsOf(model, kFaces, model.Get<Body>(body)),
                         edges = TagsOf(model, kEdges, model.Get<Body>(body));
  const auto isFreeFace = [&](int face) {
    const SurfacePtr surface = SurfaceOf(model, model.Get<Face>(face));
    // Leans on the order of the class numbers: BX_CLASS_bsurf and those above it count as free
    // surfaces.
    return surface && surface->Class() >= BX_CLASS_bsurf;
  };
  const auto isFreeEdge = [&](int edge) { return As<BCurve>(CurveOf(model, model.Get<Edge>(edge))) != nullptr; };
  const bool isFree = std::ranges::any_of(faces, isFreeFace) || std::ranges::any_of(edges, isFreeEdge);
  const bool leans = HasLeaningFaces(model, faces, edges);
  if (!isFree && !leans) return;
  // The net needs a surface on each face and edges without faults. A body that lacks them stays as
  // it is and is judged by the checks that follow.
  const auto hasSurface = [&](int face) { return model.Get<Face>(face).surface != 0; };
  if (!std::ranges::all_of(faces, hasSurface)) return;
  if (!std::ranges::all_of(edges, [](int edge) { return CheckEdge(edge).empty(); })) return;
  const Net net = ReadNet(faces);
  const PlainForms plain(net, PlainForms::Unnamed);
  if (!plain && !leans) return;
  for (const PlainForms& forms : {plain.Settled(net), plain}) {
    if (!forms) continue;
    Net simple = net;
    forms.PutInto(simple);
    if (CommitNet(simple)) return;
  }
}

// What directions with few decimals put off.
bool IsOffPlace(const BX_FAULT_s& fault) {
  return fault.state == BX::Fault::VertexOffCurve || fault.state == BX::Fault::EdgeOffSurface;
}

// Where directions were written with too few decimals for the size of the body.
bool FitToCorners(int body) {
  // Answers whether the body was changed, so that the caller checks it again. Once the corners
  // fit, simpler forms may fit too, hence the second MakePlain.
  const Model& model = TheModel();
  const std::vector<int> faces = TagsOf(model, kFaces, model.Get<Body>(body)),
                         edges = TagsOf(model, kEdges, model.Get<Body>(body));
  if (!std::ranges::all_of(faces, [&](int face) { return model.Get<Face>(face).surface != 0; })) return false;
  if (!std::ranges::all_of(edges, [&](int edge) { return model.Get<Edge>(edge).curve != 0; })) return false;
  Net net = ReadNet(faces);
  if (!FitToCorners(net) || !CommitNet(net)) return false;
  MakePlain(body);
  return true;
}

// Edges that are splines, along the surfaces on both sides.
bool RunAlongFaces(int body) {
  // Splines are not tested when they are read, as they do not name their surfaces; intersection
  // curves and blend spines are. Faces without a surface are passed over.
  const Model& model = TheModel();
  for (const int edge : Items(model, kEdges, model.Get<Body>(body))) {
    const Edge& record = model.Get<Edge>(edge);
    const CurvePtr curve = CurveOf(model, record);
    const auto* spline = As<BCurve>(curve);
    if (!spline) continue;
    for (const int fin : FinsOn(model, record)) {
      const SurfacePtr surface = SurfaceOf(model, model.Get<Face>(FaceOf(model, model.Get<Fin>(fin))));
      if (surface && !RunsBeside(*spline, {record.t0, record.t1}, *surface)) return false;
    }
  }
  return true;
}

void RequireSoundBody(int body, std::span<const int> content) {
  Model& model = TheModel();
  // The links come first: what follows walks from the body to its faces and edges along them.
  RequireSound(LinksAgree(body, content));
  RequireSound(model.Get<Body>(body).nextIdent <= kMaxIdent);
  // Type and isKept are taken before anything is changed, because simplifying and RenewShells may
  // alter the body.
  const int type = model.Get<Body>(body).type;
  const bool hasFaces = model.Get<Body>(body).faces.first != 0, isKept = !hasFaces || HoldsLooseSheets(body);
  // Solids and sheets need faces; the other types that are let in may do without.
  RequireSound(IsLabelType(type) || (hasFaces && (type == BX::BodyType::Solid || type == BX::BodyType::Sheet)));
  if (hasFaces) MakePlain(body);
  std::vector<BX_FAULT_s> faults = CheckBody(body, 0);
  // Tried only when all the faults are of the kind that few decimals cause. A single other fault
  // would refuse the body anyway.
  if (hasFaces && !faults.empty() && std::ranges::all_of(faults, IsOffPlace) && FitToCorners(body))
    faults = CheckBody(body, 0);
  // With faces no fault is forgiven; without them, missing curves and lengths are.
  for (const BX_FAULT_s& fault : faults) RequireSound(!hasFaces && IsForgiven(fault));
  RequireSound(RunAlongFaces(body));
  RequireSound(RenewShells(body));
  // The type from the file is put back for bodies without faces and for those with loose sheets.
  // For others the type that stands by now is kept.
  if (isKept && model.Get<Body>(body).type != type) model.Edit<Body>(body).type = type;
}

class PartReader {
 public:
  // The version is checked before anything else of the content, so a newer file is named as such
  // and not as a bad one.
  PartReader(Input& in, int version, int partition) : in_(in), partition_(partition) {
    Require(version <= kVersion, BX::Error::NewerFile);
  }

  std::vector<int> Read() {
    ReadDefinitions();
    in_.ReadGeometry();
    std::vector<int> bodies;
    for (int left = in_.Count(); left > 0; --left) bodies.push_back(ReadBody());
    RequireSound(in_.IsAtEnd());
    // Added only after the last body has passed, so a file that is refused on the way leaves no
    // definitions in the session.
    for (Definition& definition : missing_) TheSession().definitions.Add(std::move(definition));
    return bodies;
  }

 private:
  // Found by name, or made once all is read. One with other fields cannot hold the file's data.
  void ReadDefinitions() {
    for (int left = in_.Count(); left > 0; --left) {
      Definition read;
      in_.One(read);
      const Definition* const known = TheSession().definitions.Find(read.name);
      RequireSound(!read.name.empty() && read.fieldNames.size() == read.fieldTypes.size());
      RequireSound(!known || (known->owners == read.owners && known->fieldTypes == read.fieldTypes &&
                              known->fieldNames == read.fieldNames));
      RequireSound(std::ranges::find(missing_, read.name, &Definition::name) == missing_.end());
      // A new definition gets its tag now, though it joins the session at the end, since the
      // attributes read in between must already refer to it.
      read.tag = known ? known->tag : TheModel().NewTag();
      definitions_.push_back({read.tag, read.fieldTypes.size()});
      if (!known) missing_.push_back(std::move(read));
    }
  }

  int ReadBody() {
    std::vector<Record> records;  // grows as it is read: a damaged count takes no memory
    int bodies = 0;
    for (int left = in_.Count(); left > 0; --left) {
      Record& record = records.emplace_back();
      int kind = 0;
      in_.One(kind);
      const auto known = std::ranges::find(kKinds, kind, [](auto& k) { return k.first; });
      RequireSound(known != std::end(kKinds));
      // Starts from the blank record of this kind, which settles the alternative that Describe
      // then fills.
      record = known->second;
      Describe(in_, record);
      bodies += std::holds_alternative<Body>(record);
      if (Attribute* attribute = std::get_if<Attribute>(&record)) ResolveDefinition(*attribute);
    }
    RequireSound(bodies == 1);
    // A second pass, since a record may point to one that comes later and their number is known
    // only now. Links are places in the body's list, counted from 1.
    TagVisitor inRange([&](int& place) { RequireSound(place > 0 && place <= static_cast<int>(records.size())); });
    for (Record& record : records) Describe(inRange, record);

    const int before = TheModel().HighestTag();
    const int body = PutContent(partition_, std::move(records));
    std::vector<int> content;
    // New tags are taken to lie above the highest one before, so this range is what the body
    // brought along. LinksAgree gets it to compare.
    for (int tag = before + 1; tag <= TheModel().HighestTag(); ++tag) content.push_back(tag);
    TheModel().Savepoint();  // closes the records, so that what is worked out from them is kept
    RequireSoundBody(body, content);
    return body;
  }

  void ResolveDefinition(Attribute& attribute) const {
    RequireSound(attribute.definition >= 0 && attribute.definition < static_cast<int>(definitions_.size()));
    const auto& [tag, fieldCount] = definitions_[attribute.definition];
    // An attribute may leave out fields at the end, but not have more than its definition.
    RequireSound(!attribute.fields || attribute.fields->size() <= fieldCount);
    attribute.definition = tag;
  }

  Input& in_;
  int partition_;
  std::vector<std::pair<int, std::size_t>> definitions_;  // tag and number of fields
  std::vector<Definition> missing_;
};

// Up to the next end of line.
std::string_view TakeLine(std::string_view& bytes) {
  // Cuts at the first line end only; what follows may be binary and stays untouched in bytes.
  const std::size_t end = bytes.find('\n');
  RequireSound(end != bytes.npos);
  const std::string_view line = bytes.substr(0, end);
  bytes.remove_prefix(end + 1);
  return line;
}

struct Heading {
  int version = 0;
  bool isText = false;
};

Heading ReadHeading(std::string_view line) {
  const std::string_view signature = kSignature;
  // The blank must follow at once, so a longer word that begins like the signature is refused. The
  // size is compared first, as the index would otherwise run past the line.
  RequireSound(line.starts_with(signature) && line.size() > signature.size() && line[signature.size()] == ' ');
  line.remove_prefix(signature.size() + 1);
  Heading heading;
  const auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), heading.version);
  RequireSound(error == std::errc() && heading.version > 0);
  line.remove_prefix(end - line.data());
  // The whole remainder has to match, as in "BXMODEL 1 text"; a trailing blank or carriage return
  // is refused.
  heading.isText = line == " text";
  RequireSound(heading.isText || line == " binary");
  return heading;
}

// Compared as text by the reader, so a lost, added or changed byte in the content shows as another
// line.
std::string FrameOf(std::string_view content) {
  return std::to_string(content.size()) + ' ' + std::to_string(ChecksumOf(content));
}

}  // namespace

std::string WriteParts(std::span<const int> bodies, bool asText) {
  // The content is made before the heading lines, since its size and checksum stand in front of
  // it.
  Output out(asText);
  const std::string content = WriteBodies(out, bodies);
  return std::string(kSignature) + ' ' + std::to_string(kVersion) + (asText ? " text\n" : " binary\n") +
         FrameOf(content) + '\n' + content;
}

std::vector<int> ReadParts(const std::string& bytes, int partition) {
  std::string_view rest = bytes;
  const Heading heading = ReadHeading(TakeLine(rest));
  const std::string_view frame = TakeLine(rest);
  Input in(rest, heading.isText);
  // Made before the checksum is compared: a newer file may have another frame and should still be
  // answered with NewerFile.
  PartReader reader(in, heading.version, partition);
  // Nothing of the content is interpreted until size and checksum agree.
  RequireSound(frame == FrameOf(rest));
  try {
    return reader.Read();
  } catch (const Refusal&) {
    throw Refusal{BX::Error::BadFile};  // whatever it was that did not fit
  }
}

}  // namespace kernel
