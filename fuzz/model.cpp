// Models come from the network too: whatever a file says, it is refused or becomes a template.
#include "core/Errors.h"
#include "platform/engine/Life.h"
#include "platform/engine/resources/AssetDecoder.h"
#include "platform/engine/resources/Template.h"

namespace {

class NoFiles : public engine::AssetFiles {
public:
    std::vector<std::string> paths() const override { return {}; }
    QuenCore::Bytes read(const std::string& path) const override { throw QuenCore::KeyNotFoundError(path); }
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace engine;
    static const auto store = std::make_shared<AssetStore>(std::make_unique<NoFiles>(), AssetStore::Names::Whole);
    try {
        const FinishAsset finish = decodeAsset(AssetKind::Template, "model", QuenCore::Bytes(data, data + size));
        finish(*store, "model");
        store->unloadAll();
        Life::flush();
    } catch (const QuenCore::Error&) {
    }
    return 0;
}
