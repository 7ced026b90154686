// Every layer sees the names of the layers below it.
#pragma once

namespace QuenCore {}
namespace ZOLCore {
using namespace QuenCore;
}
namespace ZOLBattle {
using namespace ZOLCore;
}
namespace ClientCore {
using namespace QuenCore;
}
namespace ZOL {
using namespace ZOLBattle;
using namespace ClientCore;
} // namespace ZOL
