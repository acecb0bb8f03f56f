# make example: builds the library and shows a host using it.
# make test: builds and runs all tests on it; with SANITIZE=1 on one that also watches its memory and its arithmetic.
# make application: uses the library from a project of its own.
# make bench: measures, names what takes more than is wanted, and then fails.
JOBS := $(shell nproc)
TESTED := $(if $(SANITIZE),build/sanitize,build/release)

.PHONY: example application test bench prepare clean

example: build/release/build.ninja
	@cmake --build build/release -j $(JOBS) --target examples
	@for program in build/release/example_*; do echo "== $${program##*/example_}"; $$program || exit 1; done

# First built within the project, which may be strict with its own sources, then as that has installed it.
application: | prepare
	@cmake -S example -B build/within -G Ninja -DWITH_SOURCES=ON -DCMAKE_CXX_FLAGS="-Wall -Wextra -Werror" \
	  -DCMAKE_CXX_VISIBILITY_PRESET=hidden > /dev/null
	@cmake --build build/within -j $(JOBS) --target drag
	@build/within/drag
	@cmake --build build/within -j $(JOBS)
	@cmake --install build/within --prefix $(CURDIR)/build/installed > /dev/null
	@cmake -S example -B build/outside -G Ninja -DCMAKE_PREFIX_PATH=$(CURDIR)/build/installed > /dev/null
	@cmake --build build/outside -j $(JOBS)
	@build/outside/drag

test: $(TESTED)/build.ninja
	@cmake --build $(TESTED) -j $(JOBS)
	@ctest --test-dir $(TESTED) -j $(JOBS) --output-on-failure --no-tests=error --progress

bench: build/release/build.ninja
	@cmake --build build/release -j $(JOBS) --target benchmarks
	@build/release/benchmarks

build/%/build.ninja: CMakePresets.json | prepare
	@cmake --preset $* > /dev/null

prepare:
	@tools/prepare

clean:
	rm -rf build
