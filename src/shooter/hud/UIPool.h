// The signs of one kind, free ones and those on screen. Once there are enough, none is made any more.
//     UIPool<HitIndicator> pool(defs.hitIndicators, movie, container, prototypes);
//     if (auto sign = pool.getFree(ShooterDefs::getUIAsset(defs.hitIndicators, 0))) sign->reset(quadrant);
//     pool.update(dt);      // each frame: ends those that are done
#pragma once

#include "core/FunctionRef.h"
#include "core/Log.h"
#include "shooter/defs/UIAssetDef.h"
#include "shooter/hud/UIPoolAsset.h"

#include <algorithm>
#include <concepts>
#include <map>
#include <vector>

namespace ZOL::SHGameComps {

class IUIPool {
public:
    virtual ~IUIPool() = default;
    virtual void setActive(bool enable) = 0; // all of them are seen, and go on
    virtual bool isActive() const = 0;
};

// By their ids, for all pools of a screen.
using ProtoClips = std::map<std::string, Clip>;
using ProtoClipsPtr = std::shared_ptr<ProtoClips>;

template<std::derived_from<UIPoolAsset> T>
class UIPool : public IUIPool {
public:
    using AssetPtr = std::shared_ptr<T>;
    using OnAssetFreed = QuenCore::FunctionRef<void(T& asset)>;

    UIPool(const std::vector<UIAssetDef>& p_defs, Clip p_movie, Clip p_parent, ProtoClipsPtr p_allProtoMCs = nullptr)
        : parent(std::move(p_parent)), allProtoMCs(p_allProtoMCs ? p_allProtoMCs : std::make_shared<ProtoClips>()),
          _movie(std::move(p_movie)) {
        for (const UIAssetDef& def : p_defs) {
            const std::string id = def.id.str();
            Clip& proto = (*allProtoMCs)[id];
            if (!proto) {
                proto = std::make_shared<movie::MovieClip>(def.path.view());
                proto->setVisible(false);
                proto->name = id;
            }
            protoMCs.push_back(proto);
            freeAssets[id];
        }
    }

    void addFreeAssets(int amountToAdd) {
        for (auto& [id, free] : freeAssets)
            for (int i = 0; i < amountToAdd; i++) free.push_back(make(id));
    }

    // Null without a definition, or for one that this pool doesn't know.
    AssetPtr getFree(const UIAssetDef* def) {
        if (!def) return nullptr;
        const std::string id = def->id.str();
        if (!allProtoMCs->contains(id)) return fail("could not get free asset movieclip of id " + id);
        const auto free = freeAssets.find(id);
        if (free == freeAssets.end()) return fail("could not get free asset list of id " + id);
        AssetPtr asset;
        if (free->second.empty()) {
            asset = make(id);
        } else {
            asset = std::move(free->second.back());
            free->second.pop_back();
        }
        asset->isFreeing = false;
        if (!def->label.isNull()) asset->root->gotoAndStop(def->label.view());
        if (!def->childName.isNull()) {
            if (const Clip child = asset->root->template child<movie::MovieClip>(def->childName.view()))
                asset->clip = child;
            else
                QuenCore::Log::Error("child " + def->childName.str() + " could not be found");
        }
        asset->root->setVisible(true);
        asset->clip->setVisible(true);
        activeAssets.push_back(asset);
        return asset;
    }

    void update(float dt, OnAssetFreed onAssetFreed = {}) {
        if (!isActive()) return;
        for (std::size_t i = 0; i < activeAssets.size();) {
            const AssetPtr asset = activeAssets[i];
            asset->root->setVisible(asset->active);
            const bool isOver = asset->active && (asset->isFreeing || asset->update(dt));
            // What it has just done may have brought others, or updated this pool in between.
            const auto place = std::ranges::find(activeAssets, asset);
            if (place == activeAssets.end()) continue;
            i = std::size_t(place - activeAssets.begin()) + (isOver ? 0 : 1);
            if (!isOver) continue;
            asset->root->setVisible(false);
            activeAssets.erase(place);
            freeAssets[asset->assetID].push_back(asset);
            if (onAssetFreed) onAssetFreed(*asset);
        }
    }

    void setActive(bool enable) override { parent->setVisible(enable); }
    bool isActive() const override { return parent->visible(); }

    std::map<std::string, std::vector<AssetPtr>> freeAssets;
    std::vector<AssetPtr> activeAssets; // in the order in which they came
    std::vector<Clip> protoMCs;
    const Clip parent;
    const ProtoClipsPtr allProtoMCs;

private:
    static AssetPtr fail(const std::string& message) {
        QuenCore::Log::Error(message);
        return nullptr;
    }

    AssetPtr make(const std::string& id) {
        const Clip& proto = (*allProtoMCs)[id];
        const Clip instance = proto->newInstance();
        instance->setVisible(false);
        parent->addChild(instance);
        instance->name = id + std::to_string(_uniqueIdx++);
        const auto asset = std::make_shared<T>();
        asset->init(id, _movie, proto, instance);
        return asset;
    }

    const Clip _movie;
    int _uniqueIdx = 0;
};

} // namespace ZOL::SHGameComps
