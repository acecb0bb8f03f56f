# make example: builds the library and shows a host using it.   make test: builds and runs all tests.
JOBS := $(shell nproc)

.PHONY: example test bench unwritten uncalled prepare clean

example: build/release/build.ninja
	@cmake --build build/release -j $(JOBS) --target examples
	@for program in build/release/example_*; do echo "== $${program##*/example_}"; $$program || exit 1; done

test: build/test/build.ninja
	@cmake --build build/test -j $(JOBS) --target all all_verify_interface_header_sets
	@tools/unwritten count build/test/*_unwritten.cpp
	@ctest --test-dir build/test -j $(JOBS) --output-on-failure --no-tests=error --progress

bench: build/release/build.ninja
	@cmake --build build/release -j $(JOBS) --target benchmarks
	@build/release/benchmarks

unwritten uncalled: build/test/build.ninja
	@cmake --build build/test -j $(JOBS) --target $@

build/%/build.ninja: CMakePresets.json | prepare
	@cmake --preset $* > /dev/null

prepare:
	@tools/prepare

clean:
	rm -rf build
