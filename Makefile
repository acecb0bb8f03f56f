# make example: builds the library and shows a host using it.   make test: builds and runs all tests.
# make bench: measures.   make uncalled: lists the unit's functions that neither it nor a test calls.
JOBS := $(shell nproc)

.PHONY: example test bench uncalled prepare clean

example: build/release/build.ninja
	@cmake --build build/release -j $(JOBS) --target examples
	@for program in build/release/example_*; do echo "== $${program##*/example_}"; $$program || exit 1; done

test: build/test/build.ninja
	@cmake --build build/test -j $(JOBS) --target all all_verify_interface_header_sets
	@ctest --test-dir build/test -j $(JOBS) --output-on-failure --no-tests=error --progress

bench: build/release/build.ninja
	@cmake --build build/release -j $(JOBS) --target benchmarks
	@build/release/benchmarks

uncalled: build/test/build.ninja
	@cmake --build build/test -j $(JOBS) --target $@

build/%/build.ninja: CMakePresets.json | prepare
	@cmake --preset $* > /dev/null

prepare:
	@tools/prepare

clean:
	rm -rf build
