// Placeholder source: CMake requires at least one source file in a target.
