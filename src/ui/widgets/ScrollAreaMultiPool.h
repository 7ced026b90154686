// A list of any length with clips only for what is in view: they are used again for other items.
//
//     enum class Row { Header, Quest };
//     ScrollAreaMultiPool list(find("scrollarea"), ScrollArea::Direction::VERTICAL, {.itemPadding = 10});
//     list.registerItemType<QuestPtr>(Row::Quest, "UI/Quests.swf:QuestItem",
//                                     [this](const auto& clip, const QuestPtr& quest, int) { show(clip, *quest); });
//     list.addItemEnd(Row::Quest, quest);
//
// The items stand in files: a row of a vertical list, a column of a horizontal one. What lies between two files is
// measured at the first item of each.
#pragma once

#include "core/FunctionRef.h"
#include "core/ObjectPool.h"
#include "ui/widgets/ScrollArea.h"

#include <any>
#include <functional>
#include <map>
#include <string_view>
#include <typeindex>
#include <vector>

namespace ZOL {

using namespace QuenCore;

struct ScrollListLayout {
    float itemPadding = 0;                  // between neighbours, in a file and between files
    float sidePadding = 0;                  // beside the items
    float beginPadding = 0, endPadding = 0; // before the first one and after the last
    int itemsPerFile = 1;                   // the sum of their spans
    bool hardClampOnDrag = false;
};

class ScrollAreaMultiPool : public ScrollArea {
public:
    using Layout = ScrollListLayout;
    // A value of any enumeration.
    class ItemType {
    public:
        template<class E>
        requires std::is_enum_v<E> ItemType(E value) : type(typeid(E)), value(static_cast<int>(value)) {}
        auto operator<=>(const ItemType&) const = default;

    private:
        std::type_index type;
        int value;
    };
    using AnimateInCallback = std::function<void(const Clip& clip)>;

    // Vertical or horizontal. An ArgumentError for other directions and without room in a file.
    ScrollAreaMultiPool(const Clip& movie, Direction direction, const Layout& layout = {});

    // `render` fills a clip of the symbol with an item, or deletes it; `release` hears that the item has none any more.
    // An item takes `span` places of its file.
    template<class T>
    void registerItemType(ItemType itemType, std::string_view path,
                          std::type_identity_t<std::function<void(const Clip&, const T&, int index)>> render,
                          AnimateInCallback animateIn = {},
                          std::type_identity_t<std::function<void(const T&, int index)>> release = {}, int span = 1) {
        Kind kind{
            .render = [render = std::move(render)](const Clip& clip, const std::any& data,
                                                   int index) { render(clip, std::any_cast<const T&>(data), index); },
            .animateIn = std::move(animateIn),
            .span = span};
        if (release)
            kind.release = [release = std::move(release)](const std::any& data, int index) {
                release(std::any_cast<const T&>(data), index);
            };
        addKind(itemType, path, std::move(kind));
    }

    void addItemEnd(ItemType itemType, std::any data);
    void addItemBegin(ItemType itemType, std::any data); // only with one item per file
    void deleteItem(int index);                          // while items are drawn: when all of them are
    void clear();                                        // `release` is not called

    void refreshItem(int index); // fills its clip again
    void refreshAllItems();

    // ---- navigation
    bool isScrolledToEnd() const;
    void jumpToBeginning();
    void jumpToEnd();
    void jumpToIndex(int index);
    void returnTo(Point place);  // where the list stood before it was filled anew, or to its end
    void tweenToFile(int index); // from the beginning to the item's file
    void tweenToEnd();

    bool allowTweeningItems = false; // items move to new places smoothly

protected:
    void onMoveTo(Point position) override;

private:
    struct Kind {
        std::function<void(const Clip&, const std::any&, int)> render;
        AnimateInCallback animateIn;
        std::function<void(const std::any&, int)> release;
        int span = 1;
        std::unique_ptr<ObjectPool<Clip>> pool = nullptr;
    };
    struct ScrollAreaItem {
        ItemType type;
        std::any data;
        Clip movieClip = nullptr; // while its file is rendered
        Point place{};
        bool isDeleted = false;
    };
    struct ScrollAreaFile {
        int startingIndex = 0;
        std::vector<ScrollAreaItem> items{};
    };

    void addKind(ItemType itemType, std::string_view path, Kind kind);
    Kind& kindOf(const ScrollAreaItem& item) { return _kinds.at(item.type); }
    int _spanOfFile(const ScrollAreaFile& file) const;
    ScrollAreaFile& file(int index) { return _files[static_cast<std::size_t>(index)]; }
    const ScrollAreaFile& file(int index) const { return _files[static_cast<std::size_t>(index)]; }
    int fileCount() const { return static_cast<int>(_files.size()); }
    int fileWith(int index) const; // the number of files if there is none
    bool isRendered(int index) const { return index >= _minRenderedIndex && index <= _maxRenderedIndex; }
    void _recalculateStartingIndices();
    // No template: it calls itself with another function.
    void change(FunctionRef<void()> work);
    void eraseItem(int index);
    int firstDeleted() const;

    // ---- places; "along" is the direction in which the list scrolls
    float along(Point point) const { return _isVertical ? point.y : point.x; }
    Point at(float along, float across) const { return _isVertical ? Point{across, along} : Point{along, across}; }
    Point sizeOf(const ScrollAreaItem& item) const;
    float endOf(const ScrollAreaItem& item) const { return along(item.place) + along(sizeOf(item)); }
    Point placeAfter(const ScrollAreaItem* before, bool inFile) const;
    void place(ScrollAreaItem& item, Point place, bool tween);
    void _repositionItems(float firstFilePos);
    void _updateClamps();
    bool _isFileVisible(int index) const;
    bool _isFileAtTop(int index) const;

    // ---- clips for what is in view
    void giveClip(ScrollAreaItem& item, int index);
    void takeClip(ScrollAreaItem& item);
    void _render(int endBuffer);
    void renderFile(int index, const ScrollAreaItem* neighbour, bool atEnd);
    void releaseFile(int index);

    void jumpTo(float along) { JumpToLocal(_isVertical ? Point{Position().x, along} : Point{along, Position().y}); }
    void _jumpToRenderedFile(int index) { jumpTo(along(file(index).items.front().place)); }
    void _jumpToEndStep() { jumpTo(endLimit()); }
    template<class Wanted, class Jump>
    void jumpWhile(const Wanted& wanted, const Jump& jump);
    void _tweenToEndStep();
    float endLimit() const { return along({Clamp.xMax(), Clamp.yMax()}); }

    const bool _isVertical;
    Layout _layout;
    std::map<ItemType, Kind> _kinds;
    std::vector<ScrollAreaFile> _files;
    int _minRenderedIndex = 0, _maxRenderedIndex = -1;
    int _changes = 0, _deletedItems = 0;
    bool _isRendering = false, _isTweeningToEnd = false;
};

// A list with one kind of items:
//     ScrollAreaPooled<MemberPtr> list(clip, "UI/ChatScreen.swf:MemberListItem", ScrollArea::Direction::VERTICAL,
//                                      [](const auto& row, const MemberPtr& member, int index) { ... });
template<class T>
class ScrollAreaPooled : public ScrollAreaMultiPool {
public:
    enum class ContentType { Clip = 0 };
    using RenderCallback = std::function<void(const Clip& clip, const T& data, int index)>;
    using ReleaseCallback = std::function<void(const T& data, int index)>;

    ScrollAreaPooled(const Clip& movie, std::string_view contentPath, Direction direction, RenderCallback render,
                     const Layout& layout = {}, AnimateInCallback animateIn = {}, ReleaseCallback release = {})
        : ScrollAreaMultiPool(movie, direction, layout) {
        ScrollAreaMultiPool::registerItemType<T>(ContentType::Clip, contentPath, std::move(render),
                                                 std::move(animateIn), std::move(release));
    }

    void addItemEnd(T data) { ScrollAreaMultiPool::addItemEnd(ContentType::Clip, std::move(data)); }
    void addItemBegin(T data) { ScrollAreaMultiPool::addItemBegin(ContentType::Clip, std::move(data)); }
    void addItemsEnd(std::size_t count, const std::vector<T>& data) {
        for (std::size_t i = 0; i < std::min(count, data.size()); i++) addItemEnd(data[i]);
    }

private:
    using ScrollAreaMultiPool::registerItemType;
};

} // namespace ZOL
