// What these libraries hold is their headers, compiled once: see cmake/Headers.cmake.
