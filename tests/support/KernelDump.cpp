/*
 * Writes a body as text made from its geometry instead of its tags, so that tests can compare
 * bodies, and finds parts of a body by a point. Dump goes through vertices, edges and faces in
 * this order, sorts each kind by its text and numbers it. The loops of faces name edges by these
 * numbers, and groups come last because they use the names given to all three kinds. A kernel
 * error becomes an exception through Expect.
 */
#include <map>
#include <stdexcept>

#include "kernel/bx.h"
#include "support/Kernel.h"

using namespace kernel;

namespace {

void Expect(int code) {
  if (code != 0) throw std::runtime_error("the kernel answers " + std::to_string(code));
}

template <class Item>
std::vector<Item> Taken(int count, Item* items) {
  std::vector<Item> taken(items, items + count);
  BX_MEMORY_free(items);
  return taken;
}
// Serves the questions that take one entity and give back a count and an array. Those with other
// parameters, such as the one for attributes, go to Taken directly.
std::vector<int> Listed(int (*ask)(int, int*, int**), int entity) {
  int count = 0, *items = nullptr;
  Expect(ask(entity, &count, &items));
  return Taken(count, items);
}

Vec3 From(const BX_VECTOR_s& v) { return {v.coord[0], v.coord[1], v.coord[2]}; }

std::string Number(double x) {
  char text[40];
  std::snprintf(text, sizeof text, "%.6f", x);
  std::string number = text;
  // Cuts the zeros after the last other character: 2.500000 becomes 2.5, while 100.000000 stops at
  // the point, which the next line takes off. A value such as -0.0000001 is printed as -0.000000
  // and arrives at -0, which is written as 0.
  number.erase(number.find_last_not_of('0') + 1);
  if (number.back() == '.') number.pop_back();
  return number == "-0" ? "0" : number;
}
std::string Text(const Vec3& p) { return "(" + Number(p.x) + " " + Number(p.y) + " " + Number(p.z) + ")"; }
Vec3 Rounded(const Vec3& p) {
  // Adding 0.0 turns a negative zero, left from rounding a tiny negative number, into a plain one.
  const auto round = [](double x) { return std::round(x * 1e6) / 1e6 + 0.0; };
  return {round(p.x), round(p.y), round(p.z)};
}
bool Before(const Vec3& a, const Vec3& b) {
  const Vec3 p = Rounded(a), q = Rounded(b);
  return std::tie(p.x, p.y, p.z) < std::tie(q.x, q.y, q.z);
}

// One of the two ways along an axis, the same whoever made it.
double Sign(const Vec3& axis) { return Before(axis, -axis) ? -1 : 1; }
// Takes away the part along the axis, which must have length one. Every point of an axis thus
// gives the same place: (3, 4, 7) and (3, 4, 20) on an axis along z both give (3, 4, 0).
Vec3 NearestToOrigin(const Vec3& place, const Vec3& axis) { return place - Dot(place, axis) * axis; }

std::string BoxText(int topol) {
  BX_BOX_s box;
  Expect(BX_TOPOL_find_box(topol, &box));
  return Text(From(box.low)) + ".." + Text(From(box.high));
}

// For the kinds it knows, writes what fixes the surface and leaves out what may differ between
// equal ones, such as the place on its axis where a cylinder starts or the turn of its basis.
std::string SurfaceText(int face) {
  int surf = 0, cls = 0;
  BX_LOGICAL_t sense = 0;
  Expect(BX_FACE_ask_oriented_surf(face, &surf, &sense));
  if (surf == 0) return "no surface";
  Expect(BX_ENTITY_ask_class(surf, &cls));
  const std::string side = sense ? " outwards" : " inwards";
  const auto axisText = [](const BX_BASIS_s& basis) {
    const Vec3 axis = From(basis.axis);
    return Text(Sign(axis) * axis);
  };
  switch (cls) {
    case BX_CLASS_plane: {
      BX_PLANE_sf_s plane;
      Expect(BX_PLANE_ask(surf, &plane));
      // The sense is worked into the normal, so a plane facing down and used backwards reads like
      // one facing up. The place is the plane's point nearest to the origin: a location of (50,
      // 30, 20) with normal (0, 0, 1) gives (0, 0, 20).
      const Vec3 normal = (sense ? 1 : -1) * From(plane.basis.axis);
      return "plane " + Text(normal) + " at " + Text(Dot(normal, From(plane.basis.location)) * normal);
    }
    case BX_CLASS_cyl: {
      BX_CYL_sf_s cyl;
      Expect(BX_CYL_ask(surf, &cyl));
      return "cylinder " + Number(cyl.radius) + " about " + axisText(cyl.basis) + " at " +
             Text(NearestToOrigin(From(cyl.basis.location), From(cyl.basis.axis))) + side;
    }
    case BX_CLASS_cone: {
      BX_CONE_sf_s cone;
      Expect(BX_CONE_ask(surf, &cone));
      // The axis keeps its direction here, because it tells to which side the cone opens. The apex
      // replaces the location, which may be anywhere along the axis with a radius to match: radius
      // 5 at 45 degrees puts the apex 5 behind it.
      const Vec3 axis = From(cone.basis.axis);
      return "cone " + Number(cone.halfAngle) + " along " + Text(axis) + " from " +
             Text(From(cone.basis.location) - cone.radius / std::tan(cone.halfAngle) * axis) + side;
    }
    case BX_CLASS_sphere: {
      BX_SPHERE_sf_s sphere;
      Expect(BX_SPHERE_ask(surf, &sphere));
      return "sphere " + Number(sphere.radius) + " at " + Text(From(sphere.basis.location)) + side;
    }
    case BX_CLASS_torus: {
      BX_TORUS_sf_s torus;
      Expect(BX_TORUS_ask(surf, &torus));
      return "torus " + Number(torus.majorRadius) + " " + Number(torus.minorRadius) + " about " +
             axisText(torus.basis) + " at " + Text(From(torus.basis.location)) + side;
    }
    default:
      return "surface " + std::to_string(cls) + " in " + BoxText(face);
  }
}

// Two edges of the same shape may run opposite ways in the kernel. Their text is the same, and
// `forward` keeps the difference for LoopText, which needs it to tell how a fin runs along the
// text.
struct EdgeText {
  std::string text;
  bool forward = true;  // the text's way round is the edge's
};

EdgeText TextOf(int edge) {
  int curve = 0, cls = 0, vertices[2] = {};
  BX_VECTOR_s ends[2];
  BX_INTERVAL_s interval;
  BX_LOGICAL_t sense = 1;
  Expect(BX_EDGE_ask_vertices(edge, vertices));
  Expect(BX_EDGE_ask_geometry(edge, 1, &curve, &cls, ends, &interval, &sense));
  if (curve == 0) return {"edge without curve"};
  // Tells apart curves of one kind between the same ends, such as the two halves of a circle.
  BX_VECTOR_s middle;
  Expect(BX_CURVE_eval(curve, (interval.low + interval.high) / 2, 0, &middle));
  std::string kind = cls == BX_CLASS_line      ? "line"
                     : cls == BX_CLASS_circle  ? "circle"
                     : cls == BX_CLASS_ellipse ? "ellipse"
                                               : "curve " + std::to_string(cls);
  // Without vertices the edge is a full ring, told by radius, axis and centre. The way round is
  // about the axis as written: if the curve's axis is -z, the text says +z, and an edge that
  // follows its curve is not forward.
  if (vertices[0] == 0 && cls == BX_CLASS_circle) {
    BX_CIRCLE_sf_s circle;
    Expect(BX_CIRCLE_ask(curve, &circle));
    const Vec3 axis = From(circle.basis.axis);
    return {"ring " + Number(circle.radius) + " about " + Text(Sign(axis) * axis) + " at " +
                Text(From(circle.basis.location)),
            (Sign(axis) > 0) == (sense != 0)};
  }
  if (vertices[0] == 0) return {"ring of " + kind + " in " + BoxText(edge), sense != 0};
  const Vec3 start = From(ends[0]), end = From(ends[1]);
  // The end that comes first by Before is written first. An edge from (10 0 0) to (0 0 0) reads
  // "line (0 0 0) (5 0 0) (10 0 0)" and is not forward. Equal ends count as forward.
  const bool forward = !Before(end, start);
  return {kind + " " + Text(forward ? start : end) + " " + Text(From(middle)) + " " + Text(forward ? end : start),
          forward};
}

// From its least member on, so that it does not matter where a loop begins.
std::string LoopText(int loop, const std::map<int, EdgeText>& edges, const std::map<int, int>& numbers) {
  const std::vector<int> fins = Listed(BX_LOOP_ask_fins, loop);
  if (fins.empty()) return "vertex";
  std::vector<std::pair<int, bool>> steps;
  for (int fin : fins) {
    int edge = 0;
    BX_LOGICAL_t positive = 0;
    Expect(BX_FIN_ask_edge(fin, &edge));
    Expect(BX_FIN_is_positive(fin, &positive));
    // Compares two directions, both taken against the edge: that of the fin and that of the text.
    // If both run against it, the fin runs along the text and is written with a plus.
    steps.push_back({numbers.at(edge), (positive != 0) == edges.at(edge).forward});
  }
  // Steps compare by number first, and a backward step comes before a forward one of the same
  // edge. The loop +e5 +e2 -e7 is written as +e2 -e7 +e5; the cyclic order, which carries the
  // shape, is kept.
  std::rotate(steps.begin(), std::min_element(steps.begin(), steps.end()), steps.end());
  std::string text;
  for (const auto& [number, forward] : steps) text += (forward ? " +e" : " -e") + std::to_string(number);
  return "[" + text.substr(1) + "]";
}

std::string FieldText(int attrib, int field, int type) {
  if (type == BX::FieldType::String) {
    char* text = nullptr;
    Expect(BX_ATTRIB_ask_string(attrib, field, &text));
    // Copied before the kernel's text is freed. A null pointer is written as a bare dash, without
    // quotes.
    const std::string copy = text ? "\"" + std::string(text) + "\"" : "-";
    BX_MEMORY_free(text);
    return copy;
  }
  std::string all;
  int count = 0;
  if (type == BX::FieldType::Ints) {
    int* values = nullptr;
    Expect(BX_ATTRIB_ask_ints(attrib, field, &count, &values));
    for (int value : Taken(count, values)) all += " " + std::to_string(value);
  }
  if (type == BX::FieldType::Doubles) {
    double* values = nullptr;
    Expect(BX_ATTRIB_ask_doubles(attrib, field, &count, &values));
    for (double value : Taken(count, values)) all += " " + Number(value);
  }
  // Each value brought a space in front of it, and the first one is cut: 1 and 2 give {1 2}.
  // Without values, or for a type not handled above, the braces stay empty.
  return "{" + (all.empty() ? all : all.substr(1)) + "}";
}

std::string AttributesText(int entity) {
  int count = 0, *items = nullptr;
  Expect(BX_ENTITY_ask_attribs(entity, 0, &count, &items));
  std::vector<std::string> lines;
  for (int attrib : Taken(count, items)) {
    int attdef = 0;
    Expect(BX_ATTRIB_ask_attdef(attrib, &attdef));
    BX_ATTDEF_sf_s definition;
    Expect(BX_ATTDEF_ask(attdef, &definition));
    std::string line = std::string("  ") + definition.name;
    for (int field = 0; field < definition.fieldCount; ++field)
      line += " " + FieldText(attrib, field, definition.fieldTypes[field]);
    lines.push_back(line + "\n");
    // What the kernel allotted for the definition is freed only now, after the line above has read
    // the name and the field types. The field names go one by one before the array that holds
    // them, and there may be none at all. KernelTest counts the arrays left at the end of a test,
    // so one forgotten here would make it fail.
    for (int field = 0; definition.fieldNames && field < definition.fieldCount; ++field)
      BX_MEMORY_free(const_cast<char*>(definition.fieldNames[field]));
    BX_MEMORY_free(definition.fieldNames);
    BX_MEMORY_free(const_cast<char*>(definition.name));
    BX_MEMORY_free(definition.owners);
    BX_MEMORY_free(definition.fieldTypes);
  }
  // Sorted, so that the order in which attributes were attached does not show.
  std::sort(lines.begin(), lines.end());
  std::string text;
  for (const std::string& line : lines) text += line;
  return text;
}

std::string GroupsText(int body, const std::map<int, std::string>& names) {
  std::vector<std::string> groups;
  for (int group : Listed(BX_PART_ask_groups, body)) {
    std::string text = "group";
    for (int member : Listed(BX_GROUP_ask_entities, group)) {
      int label = 0;
      Expect(BX_GROUP_ask_entity_label(group, member, &label));
      // Only vertices, edges and faces have names, so a member of another kind is written as a
      // question mark. A label other than 0 follows the name, as in v3:2. Members keep the
      // kernel's order, while the groups themselves are sorted below.
      const auto name = names.find(member);
      text += " " + (name == names.end() ? "?" : name->second) + (label ? ":" + std::to_string(label) : "");
    }
    groups.push_back(text + "\n" + AttributesText(group));
  }
  std::sort(groups.begin(), groups.end());
  std::string text;
  for (const std::string& group : groups) text += group;
  return text;
}

std::string TypeText(int body) {
  int type = 0;
  Expect(BX_BODY_ask_type(body, &type));
  switch (type) {
    case BX::BodyType::Solid:
      return "solid";
    case BX::BodyType::Sheet:
      return "sheet";
    case BX::BodyType::Minimum:
      return "minimum";
    case BX::BodyType::Wire:
      return "wire";
    default:
      return "general";
  }
}

}  // namespace

std::string Dump(int body, DumpWith what) {
  std::map<int, std::string> names;  // of the entities, for groups
  std::string text = TypeText(body) + "\n" + (what == DumpWith::Labels ? AttributesText(body) : "");
  const auto add = [&](int entity, const std::string& name, const std::string& line) {
    names[entity] = name;
    text += name + " " + line + "\n" + (what == DumpWith::Labels ? AttributesText(entity) : "");
  };
  // Each kind sorted by its text, then numbered: whatever is named later names its parts by these numbers.
  const auto addAll = [&](const char* prefix, std::vector<std::pair<std::string, int>> lines) {
    // The order is that of characters, not of numbers, so (100 0 0) comes before (20 0 0). Equal
    // lines are ordered by their tags.
    std::sort(lines.begin(), lines.end());
    std::map<int, int> numbers;
    for (const auto& [line, entity] : lines) {
      const int number = static_cast<int>(numbers.size());
      numbers[entity] = number;
      add(entity, prefix + std::to_string(number), line);
    }
    return numbers;
  };

  std::vector<std::pair<std::string, int>> lines;
  for (int vertex : Listed(BX_BODY_ask_vertices, body)) {
    int point = 0;
    BX_POINT_sf_s definition;
    Expect(BX_VERTEX_ask_point(vertex, &point));
    if (point) Expect(BX_POINT_ask(point, &definition));
    lines.push_back({point ? Text(From(definition.position)) : "without point", vertex});
  }
  addAll("v", lines);

  lines.clear();
  std::map<int, EdgeText> edges;
  for (int edge : Listed(BX_BODY_ask_edges, body)) {
    edges[edge] = TextOf(edge);
    lines.push_back({edges[edge].text, edge});
  }
  const std::map<int, int> edgeNumbers = addAll("e", lines);

  lines.clear();
  for (int face : Listed(BX_BODY_ask_faces, body)) {
    std::vector<std::string> loops;
    for (int loop : Listed(BX_FACE_ask_loops, face)) loops.push_back(LoopText(loop, edges, edgeNumbers));
    // The order of loops in the kernel does not show, and the outer loop has no mark of its own.
    std::sort(loops.begin(), loops.end());
    std::string line = SurfaceText(face);
    for (const std::string& loop : loops) line += " " + loop;
    lines.push_back({line, face});
  }
  addAll("f", lines);
  return text + (what == DumpWith::Labels ? GroupsText(body, names) : "");
}

double Volume(int body) {
  double amount = 0;
  Expect(BX_TOPOL_eval_mass_props(1, &body, 1.0, nullptr, &amount, nullptr, nullptr, nullptr, nullptr));
  return amount;
}

int FaceAt(int body, const Vec3& point) {
  const BX_VECTOR_s position = {{point.x, point.y, point.z}};
  BX_FACE_contains_vectors_o_s options;
  options.positions = &position;
  for (int face : Listed(BX_BODY_ask_faces, body)) {
    int holder = 0;
    Expect(BX_FACE_contains_vectors(face, &options, &holder));
    // Only the face itself counts as holder. If the kernel names nothing or another entity, the
    // search goes on to the next face.
    if (holder == face) return face;
  }
  throw std::runtime_error("no face at " + Text(point));
}

int EdgeAt(int body, const Vec3& point) {
  const BX_VECTOR_s position = {{point.x, point.y, point.z}};
  for (int edge : Listed(BX_BODY_ask_edges, body)) {
    int holder = 0;
    // An error is taken as "not on this edge" and the search goes on, whereas FaceAt throws.
    if (BX_EDGE_contains_vector(edge, &position, &holder) == 0 && holder == edge) return edge;
  }
  throw std::runtime_error("no edge at " + Text(point));
}

int VertexAt(int body, const Vec3& point) {
  for (int vertex : Listed(BX_BODY_ask_vertices, body)) {
    int holder = 0;
    BX_POINT_sf_s definition;
    Expect(BX_VERTEX_ask_point(vertex, &holder));
    Expect(BX_POINT_ask(holder, &definition));
    if (Distance(From(definition.position), point) < 1e-7) return vertex;
  }
  throw std::runtime_error("no vertex at " + Text(point));
}

int TopFace(int body) {
  int top = 0;
  double highest = -kEndless;
  for (int face : Listed(BX_BODY_ask_faces, body)) {
    int surf = 0;
    BX_LOGICAL_t sense = 0;
    BX_PLANE_sf_s plane;
    Expect(BX_FACE_ask_oriented_surf(face, &surf, &sense));
    // Serves as the test for a plane: an error means that the face has another surface, and it is
    // passed over.
    if (BX_PLANE_ask(surf, &plane) != 0) continue;
    // The sense turns the normal to the outside of the face, and it must point straight up but for
    // rounding. Such a plane is level, so the z of its location is the height of the whole face.
    // Of several faces at one height the first is kept.
    if ((sense ? 1 : -1) * plane.basis.axis.coord[2] < 1 - 1e-9 || plane.basis.location.coord[2] <= highest) continue;
    top = face, highest = plane.basis.location.coord[2];
  }
  if (top == 0) throw std::runtime_error("no plane faces up");
  return top;
}
