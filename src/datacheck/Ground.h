// Where one may walk in a level: its file for path finding, seen from above.
#pragma once

#include <string_view>
#include <vector>

namespace datacheck {

class Ground {
public:
    explicit Ground(std::string_view glb); // an Error for what is no such file

    bool has(float x, float z) const;
    float shareOf(float x, float z, float radius) const; // of the disc there

private:
    struct Corner {
        float x, z;
    };
    std::vector<Corner> corners_; // three for each triangle
};

} // namespace datacheck
