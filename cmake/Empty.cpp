// A CMake target needs a source file; the targets that take all their content from elsewhere use this one.
