// A class that data name and higher layers make. Those derive from it and add how.
#pragma once

namespace ZOLCore {

struct TypeHandle {
    const char* name; // as the data write it
};

} // namespace ZOLCore
