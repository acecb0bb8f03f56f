#!/usr/bin/env bash
# What is called and not written must end the program with its name; data that nobody defines must be an error.
set -euo pipefail
root=$(cd "$(dirname "$0")/../.." && pwd)
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
cd "$work"

cat > part.cpp << 'END'
#include <fstream>
#include <vector>
struct Shape { virtual ~Shape(); virtual double Area(const std::vector<int>& faces); };
Shape::~Shape() = default;
#ifdef DATA
struct Counter { static int count; };
int Count() { return Counter::count; }
#endif
int main() { std::ifstream file("none"); return int(Shape().Area({1})); }
END
standardLibrary=$(readlink -f "$(c++ -print-file-name=libstdc++.so)")
echo part.o > objects.txt

c++ -std=c++20 -c part.cpp
"$root/tools/unwritten" write "$work/missing.cpp" objects.txt "$standardLibrary"
c++ -w -I"$root/platform" -o part part.o missing.cpp "$root/platform/os/NotBuiltYet.cpp"
status=0
./part 2> said || status=$?
[ "$status" = 70 ]
grep -qx 'not built yet: Shape::Area(std::vector<int> const&)' said

c++ -std=c++20 -DDATA -c part.cpp
if "$root/tools/unwritten" write "$work/missing.cpp" objects.txt "$standardLibrary" 2> said; then exit 1; fi
grep -qx 'undefined data: Counter::count' said
