#include "city/scene/GridData.h"

#include "core/Errors.h"

namespace ZOL {

using namespace QuenCore;

namespace {

constexpr std::uint8_t kVersion = 3;

// Numbers stand with their low byte first.
class Reader {
public:
    explicit Reader(ByteView bytes) : bytes_(bytes) {}

    ByteView take(std::size_t count) {
        if (count > bytes_.size()) throw FormatError("The city grid ends early");
        const ByteView taken = bytes_.first(count);
        bytes_ = bytes_.subspan(count);
        return taken;
    }
    std::uint16_t number() {
        const ByteView two = take(2);
        return std::uint16_t(two[0] | two[1] << 8);
    }
    std::int16_t place() { return std::int16_t(number()); }

private:
    ByteView bytes_;
};

void write(Bytes& file, int number) {
    file.push_back(std::uint8_t(number));
    file.push_back(std::uint8_t(number >> 8));
}

} // namespace

std::uint8_t GridData::getData(int cellX, int cellZ) const {
    if (cellX < 0 || cellZ < 0 || cellX >= width || cellZ >= length) return CityGridFlags::All;
    return data[std::size_t(cellX + cellZ * width)];
}

GridData GridUtility::decodeGrid(ByteView gridBytes) {
    Reader file(gridBytes);
    GridData grid;
    const std::uint8_t version = file.take(1)[0];
    if (version != 0) {
        grid.x = file.place();
        grid.z = file.place();
    }
    grid.width = file.number();
    grid.length = file.number();
    const ByteView cells = file.take(std::size_t(grid.width) * grid.length);
    grid.data.assign(cells.begin(), cells.end());
    if (version == 1) // it only told where one can walk
        for (std::uint8_t& cell : grid.data) cell = cell == 0 ? CityGridFlags::Blocked : CityGridFlags::None;
    if (version >= 3) {
        grid.visX = file.place();
        grid.visZ = file.place();
        grid.visWidth = file.number();
        grid.visLength = file.number();
    }
    return grid;
}

Bytes GridUtility::encodeGrid(const GridData& grid) {
    Bytes file{kVersion};
    for (const int number : {int(grid.x), int(grid.z), int(grid.width), int(grid.length)}) write(file, number);
    file.insert(file.end(), grid.data.begin(), grid.data.end());
    for (const int number : {int(grid.visX), int(grid.visZ), int(grid.visWidth), int(grid.visLength)})
        write(file, number);
    return file;
}

} // namespace ZOL
