#include "ui/widgets/ScrollAreaMultiPool.h"

#include "core/Errors.h"
#include "core/Log.h"
#include "platform/movie/Tweener.h"

#include <numeric>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr int kDefaultPoolSize = 6;
constexpr float kTweenSeconds = 0.2f;
constexpr int kNextFileOnly = 1; // how many files beyond the end of the window have clips

} // namespace

ScrollAreaMultiPool::ScrollAreaMultiPool(const Clip& movie, Direction direction, const Layout& layout)
    : ScrollArea(movie, direction, layout.hardClampOnDrag), _isVertical(direction == Direction::VERTICAL),
      _layout(layout) {
    if (!_isVertical && direction != Direction::HORIZONTAL) throw ArgumentError("not supported");
    if (layout.itemsPerFile <= 0) throw ArgumentError("Items per file must be a positive number");
}

void ScrollAreaMultiPool::addKind(ItemType itemType, std::string_view path, Kind kind) {
    if (kind.span > _layout.itemsPerFile)
        throw ArgumentError("Span of individual items must be less than or equal to items per file");
    if (_kinds.contains(itemType)) throw ArgumentError("The item type is registered already");
    kind.pool = std::make_unique<ObjectPool<Clip>>(
        [path = std::string(path)] { return std::make_shared<MovieClip>(path); }, true, kDefaultPoolSize);
    _kinds.emplace(itemType, std::move(kind));
}

// ---- items

int ScrollAreaMultiPool::_spanOfFile(const ScrollAreaFile& file) const {
    return std::accumulate(file.items.begin(), file.items.end(), 0,
                           [this](int sum, const ScrollAreaItem& item) { return sum + _kinds.at(item.type).span; });
}

int ScrollAreaMultiPool::fileWith(int index) const {
    int found = 0;
    while (found < fileCount() && index >= file(found).startingIndex + static_cast<int>(file(found).items.size()))
        found++;
    return index < 0 ? fileCount() : found;
}

void ScrollAreaMultiPool::_recalculateStartingIndices() {
    int index = 0;
    for (ScrollAreaFile& file : _files) {
        file.startingIndex = index;
        index += static_cast<int>(file.items.size());
    }
}

// Items may be deleted while the list draws them. They go when it has done with all of them.
void ScrollAreaMultiPool::change(FunctionRef<void()> work) {
    {
        const struct Running {
            explicit Running(int& changes) : changes(changes) { changes++; }
            ~Running() { changes--; }
            int& changes;
        } running(_changes);
        work();
    }
    while (_changes == 0 && _deletedItems > 0) change([this] { eraseItem(firstDeleted()); });
}

void ScrollAreaMultiPool::addItemEnd(ItemType itemType, std::any data) {
    const auto kind = _kinds.find(itemType);
    if (kind == _kinds.end()) throw KeyNotFoundError("The item type is not registered");
    if (_files.empty()) _files.emplace_back();
    if (_spanOfFile(_files.back()) + kind->second.span > _layout.itemsPerFile)
        _files.push_back({_files.back().startingIndex + static_cast<int>(_files.back().items.size())});

    change([&] {
        std::vector<ScrollAreaItem>& items = _files.back().items;
        items.push_back({itemType, std::move(data)});
        if (_maxRenderedIndex + 1 == fileCount()) {
            const std::size_t last = items.size() - 1;
            giveClip(items[last], _files.back().startingIndex + static_cast<int>(last));
            place(items[last], placeAfter(last == 0 ? nullptr : &items[last - 1], true), false);
        }
        _render(kNextFileOnly);

        const Clip clip = _files.back().items.back().movieClip;
        if (clip && _isFileVisible(fileCount() - 1) && kind->second.animateIn) kind->second.animateIn(clip);
    });
}

void ScrollAreaMultiPool::addItemBegin(ItemType itemType, std::any data) {
    if (_layout.itemsPerFile > 1) throw InvalidOperationError("not supported");
    const auto kind = _kinds.find(itemType);
    if (kind == _kinds.end()) throw KeyNotFoundError("The item type is not registered");
    change([&] {
        _files.insert(_files.begin(), ScrollAreaFile{0, {ScrollAreaItem{itemType, std::move(data)}}});
        _recalculateStartingIndices();
        _maxRenderedIndex++;
        if (_minRenderedIndex > 0)
            _minRenderedIndex++; // out of view
        else
            _repositionItems(_layout.beginPadding);
        _render(kNextFileOnly);
        refreshAllItems();
        if (_minRenderedIndex == 0 && _isFileVisible(0) && kind->second.animateIn)
            kind->second.animateIn(_files.front().items.front().movieClip);
    });
}

void ScrollAreaMultiPool::deleteItem(int index) {
    if (const int number = fileWith(index); number < fileCount()) {
        ScrollAreaItem& item = file(number).items[static_cast<std::size_t>(index - file(number).startingIndex)];
        if (!std::exchange(item.isDeleted, true)) _deletedItems++;
    }
    change([] {});
}

int ScrollAreaMultiPool::firstDeleted() const {
    int index = 0;
    for (const ScrollAreaFile& file : _files)
        for (const ScrollAreaItem& item : file.items) {
            if (item.isDeleted) return index;
            index++;
        }
    return index;
}

void ScrollAreaMultiPool::eraseItem(int index) {
    _deletedItems--;
    const bool isDrawn = _maxRenderedIndex >= _minRenderedIndex;
    const float firstFilePos = isDrawn ? along(file(_minRenderedIndex).items.front().place) : _layout.beginPadding;

    int number = fileWith(index);
    std::vector<ScrollAreaItem>& items = file(number).items;
    const auto item = items.begin() + (index - file(number).startingIndex);
    takeClip(*item);
    items.erase(item);
    // Later items move up as long as they fit.
    while (!file(number).items.empty() && number + 1 < fileCount()) {
        ScrollAreaFile &filled = file(number), &next = file(number + 1);
        const std::size_t before = next.items.size();
        while (!next.items.empty() && _spanOfFile(filled) + kindOf(next.items.front()).span <= _layout.itemsPerFile) {
            filled.items.push_back(std::move(next.items.front()));
            next.items.erase(next.items.begin());
        }
        if (next.items.size() == before) break;
        number++;
    }
    if (file(number).items.empty()) {
        _files.erase(_files.begin() + number);
        if (number <= _maxRenderedIndex) _maxRenderedIndex--;
        if (number < _minRenderedIndex) _minRenderedIndex--;
        if (_maxRenderedIndex < _minRenderedIndex) _minRenderedIndex = 0, _maxRenderedIndex = -1;
    }
    _recalculateStartingIndices();
    for (int i = 0; i < fileCount(); i++)
        if (!isRendered(i))
            for (ScrollAreaItem& hidden : file(i).items) takeClip(hidden);
    _repositionItems(firstFilePos);
    _render(kNextFileOnly); // what has moved into view
    refreshAllItems();
}

void ScrollAreaMultiPool::clear() {
    for (ScrollAreaFile& file : _files)
        for (ScrollAreaItem& item : file.items) takeClip(item);
    _files.clear();
    Contents->removeAllChildren();
    _deletedItems = 0;
    _minRenderedIndex = 0;
    _maxRenderedIndex = -1;
}

void ScrollAreaMultiPool::refreshItem(int index) {
    const int number = fileWith(index);
    if (number == fileCount()) return;
    const ScrollAreaItem& item = file(number).items[static_cast<std::size_t>(index - file(number).startingIndex)];
    if (item.movieClip && !item.isDeleted) change([&] { kindOf(item).render(item.movieClip, item.data, index); });
}

void ScrollAreaMultiPool::refreshAllItems() {
    if (_maxRenderedIndex < _minRenderedIndex) return;
    const ScrollAreaFile& last = file(_maxRenderedIndex);
    const int end = last.startingIndex + static_cast<int>(last.items.size());
    change([&] {
        for (int index = file(_minRenderedIndex).startingIndex; index < end; index++) refreshItem(index);
    });
}

// ---- places

ScrollArea::Point ScrollAreaMultiPool::sizeOf(const ScrollAreaItem& item) const {
    if (!item.movieClip) return {};
    const auto bounds = item.movieClip->child("bounds");
    const movie::DisplayObject& measured = bounds ? *bounds : *item.movieClip;
    return {measured.width(), measured.height()};
}

// Files follow each other along the list, the items of one file across it.
ScrollArea::Point ScrollAreaMultiPool::placeAfter(const ScrollAreaItem* before, bool inFile) const {
    if (!before || !before->movieClip) return at(_layout.beginPadding, _layout.sidePadding);
    const Point size = sizeOf(*before);
    return before->place +
           (inFile == _isVertical ? Point{size.x + _layout.itemPadding, 0} : Point{0, size.y + _layout.itemPadding});
}

void ScrollAreaMultiPool::place(ScrollAreaItem& item, Point place, bool tween) {
    item.place = place;
    movie::Tweener::shared().cancel(*item.movieClip);
    if (tween)
        movie::Tweener::shared().to(item.movieClip, kTweenSeconds, {.x = place.x, .y = place.y});
    else
        item.movieClip->setPosition(place.x, place.y);
}

void ScrollAreaMultiPool::_repositionItems(float firstFilePos) {
    if (allowTweeningItems) _render(3);
    for (int number = _minRenderedIndex; number <= _maxRenderedIndex; number++) {
        ScrollAreaFile& current = file(number);
        for (std::size_t i = 0; i < current.items.size(); i++) {
            ScrollAreaItem& item = current.items[i];
            const bool isNew = !item.movieClip;
            if (isNew) giveClip(item, current.startingIndex + static_cast<int>(i));
            const Point next = i > 0                         ? placeAfter(&current.items[i - 1], true)
                               : number == _minRenderedIndex ? at(firstFilePos, _layout.sidePadding)
                                                             : placeAfter(&file(number - 1).items.front(), false);
            place(item, next, allowTweeningItems && !isNew);
        }
    }
    _updateClamps();
}

// The limits cover what has clips and grow with it.
void ScrollAreaMultiPool::_updateClamps() {
    if (_maxRenderedIndex < _minRenderedIndex) return;
    const ScrollAreaItem &first = file(_minRenderedIndex).items.front(), &last = file(_maxRenderedIndex).items.front();
    float start = along(first.place), end = endOf(last);
    if (_minRenderedIndex > 0) start = std::min(start, along({Clamp.x, Clamp.y}) + _layout.beginPadding);
    if (_maxRenderedIndex + 1 < fileCount()) end = std::max(end, endLimit());
    start -= _layout.beginPadding;
    end += _layout.endPadding;
    if (hasClipRect) end -= along({ClipRect().width, ClipRect().height});
    const Point from = at(start, _isVertical ? Clamp.x : Clamp.y), size = at(std::max(0.0f, end - start), 0);
    Clamp = {from.x, from.y, size.x, size.y};
}

bool ScrollAreaMultiPool::_isFileVisible(int index) const {
    const ScrollAreaFile& file = this->file(index);
    if (file.items.empty() || !file.items.front().movieClip) return false;
    const float window = along(Position()), length = along({ClipRect().width, ClipRect().height});
    return along(file.items.front().place) < window + length && endOf(file.items.front()) > window;
}

bool ScrollAreaMultiPool::_isFileAtTop(int index) const {
    const float position = along(Position());
    return position <= along({Clamp.x, Clamp.y}) || std::abs(position - along(file(index).items.front().place)) < 0.01f;
}

// ---- clips for what is in view

void ScrollAreaMultiPool::giveClip(ScrollAreaItem& item, int index) {
    Kind& kind = kindOf(item);
    item.movieClip = kind.pool->fetchObject();
    if (!item.isDeleted) kind.render(item.movieClip, item.data, index);
    Contents->addChild(item.movieClip);
}

void ScrollAreaMultiPool::takeClip(ScrollAreaItem& item) {
    if (!item.movieClip) return;
    Contents->removeChild(item.movieClip);
    kindOf(item).pool->releaseObject(item.movieClip);
    item.movieClip = nullptr;
}

void ScrollAreaMultiPool::onMoveTo(Point) {
    if (!lerping()) _isTweeningToEnd = false; // a finger or a jump leads elsewhere
    change([this] { _render(kNextFileOnly); });
}

// Afterwards one file before the window and `endBuffer` files behind it have clips too, so that there is always
// something to come into view.
void ScrollAreaMultiPool::_render(int endBuffer) {
    if (_isRendering || _files.empty()) return;
    const struct Pass { // callbacks may move the list
        explicit Pass(bool& runs) : runs(runs) { runs = true; }
        ~Pass() { runs = false; }
        bool& runs;
    } pass(_isRendering);

    int &first = _minRenderedIndex, &last = _maxRenderedIndex;
    while (last > first + 1 && !_isFileVisible(first + 1)) releaseFile(first++);
    while (last > first + endBuffer && !_isFileVisible(last - endBuffer)) releaseFile(last--);
    while (first > 0 && _isFileVisible(first)) {
        renderFile(first - 1, &file(first).items.front(), false);
        first--;
    }
    bool grown = false;
    while (last + 1 < fileCount() && (last - endBuffer + 1 < 0 || _isFileVisible(last - endBuffer + 1))) {
        renderFile(last + 1, last < first ? nullptr : &file(last).items.front(), true);
        last++;
        grown = true;
    }
    _updateClamps();
    if (grown && _isTweeningToEnd) _tweenToEndStep();
}

void ScrollAreaMultiPool::renderFile(int index, const ScrollAreaItem* neighbour, bool atEnd) {
    ScrollAreaFile& rendered = file(index);
    for (std::size_t i = 0; i < rendered.items.size(); i++) {
        ScrollAreaItem& item = rendered.items[i];
        giveClip(item, rendered.startingIndex + static_cast<int>(i));
        if (i > 0)
            place(item, placeAfter(&rendered.items[i - 1], true), false);
        else if (atEnd || !neighbour)
            place(item, placeAfter(neighbour, false), false);
        else
            place(item, neighbour->place - at(along(sizeOf(item)) + _layout.itemPadding, 0), false);
    }
}

void ScrollAreaMultiPool::releaseFile(int index) {
    int number = file(index).startingIndex;
    for (ScrollAreaItem& item : file(index).items) {
        const bool hadClip = item.movieClip != nullptr;
        takeClip(item);
        if (const auto& release = kindOf(item).release; release && hadClip) release(item.data, number);
        number++;
    }
}

// ---- navigation

// Each jump brings further files into view; it ends when there are none.
template<class Wanted, class Jump>
void ScrollAreaMultiPool::jumpWhile(const Wanted& wanted, const Jump& jump) {
    while (_maxRenderedIndex >= _minRenderedIndex && wanted()) {
        const auto state = [this] { return std::tuple(_minRenderedIndex, _maxRenderedIndex, along(Position())); };
        const auto before = state();
        jump();
        if (state() == before) return;
    }
}

bool ScrollAreaMultiPool::isScrolledToEnd() const {
    if (_maxRenderedIndex < _minRenderedIndex) return true;
    if (_maxRenderedIndex + 1 < fileCount()) return false;
    const float position = along(Position());
    return position >= endLimit() || endOf(_files.back().items.front()) <
                                         position + along({ClipRect().width, ClipRect().height}) + _layout.itemPadding;
}

void ScrollAreaMultiPool::jumpToBeginning() {
    if (_maxRenderedIndex < _minRenderedIndex) return;
    _jumpToRenderedFile(_minRenderedIndex);
    jumpWhile([this] { return _minRenderedIndex > 0; }, [this] { _jumpToRenderedFile(_minRenderedIndex); });
    _jumpToRenderedFile(_minRenderedIndex);
}

void ScrollAreaMultiPool::jumpToEnd() {
    jumpWhile([this] { return !isScrolledToEnd(); }, [this] { _jumpToEndStep(); });
}

void ScrollAreaMultiPool::jumpToIndex(int index) {
    int target = fileWith(index);
    if (target == fileCount()) target = 0;
    jumpWhile([&] { return target < _minRenderedIndex; }, [&] { _jumpToRenderedFile(_minRenderedIndex); });
    jumpWhile([&] { return target > _maxRenderedIndex; }, [&] { _jumpToRenderedFile(_maxRenderedIndex); });
    jumpWhile([&] { return isRendered(target) && !_isFileAtTop(target) && !isScrolledToEnd(); },
              [&] { _jumpToRenderedFile(target); });
}

void ScrollAreaMultiPool::returnTo(Point place) {
    jumpToBeginning();
    jumpWhile([&] { return along(Position()) < along(place) && !isScrolledToEnd(); },
              [&] { jumpTo(std::min(along(place), endLimit())); });
}

void ScrollAreaMultiPool::tweenToFile(int index) {
    const int target = fileWith(index);
    if (target < fileCount()) {
        jumpToBeginning();
        jumpWhile([&] { return !_isFileVisible(target) && !isScrolledToEnd(); }, [&] { _jumpToEndStep(); });
        if (isRendered(target)) {
            const float place = along(file(target).items.front().place);
            jumpToBeginning();
            TweenToLocal(_isVertical ? Point{Position().x, place} : Point{place, Position().y}, 1, false);
            return;
        }
    }
    Log::ErrorFormat("tweenToFile >> Can't find file: {0}", index);
}

void ScrollAreaMultiPool::tweenToEnd() {
    _isTweeningToEnd = true;
    _tweenToEndStep();
}

void ScrollAreaMultiPool::_tweenToEndStep() {
    if (isScrolledToEnd())
        _isTweeningToEnd = false;
    else
        TweenToLocal(_isVertical ? Point{Position().x, endLimit()} : Point{endLimit(), Position().y}, 1);
}

} // namespace ZOL
