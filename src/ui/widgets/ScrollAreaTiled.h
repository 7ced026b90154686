// A long list of things of one kind: a few more clips than fit into the window take turns. It follows the finger and
// coasts by itself; it never stretches beyond its ends.
//
// The movie has the clips "contents", "clip", whose extent is the window, and "item", of which the others are made.
#pragma once

#include "platform/movie/MovieClip.h"

#include <functional>
#include <memory>
#include <vector>

namespace ZOL {

class ScrollAreaTiled : public movie::DisplayOwner {
public:
    enum class Direction { HORIZONTAL = 0, VERTICAL = 1, VERTICAL_INVERSE = 2 }; // inverse: upwards
    using Clip = std::shared_ptr<movie::MovieClip>;
    using ItemPrepareDelegate = std::function<void(const Clip&)>;
    using ItemRenderDelegate = std::function<void(int index, bool selected, const Clip&)>;
    using ItemCalcSizeDelegate = std::function<float(int index)>;
    struct Callbacks {
        ItemPrepareDelegate prepare = {}; // once for each clip
        ItemRenderDelegate render;
        ItemCalcSizeDelegate calcSize = {}; // along the list; without it all are equally long
    };

    // An ArgumentError if the movie lacks a part. Without `elementSize` elements are as long as "item". Nothing shows
    // until UpdateElements.
    ScrollAreaTiled(const Clip& movie, Direction direction, Callbacks callbacks, float padding = 0,
                    float elementSize = 0);
    ~ScrollAreaTiled() override;
    ScrollAreaTiled(const ScrollAreaTiled&) = delete;

    void UpdateElements(int numElements); // from the start
    float Position() const;
    void MoveTo(float position); // kept within the list
    void Reset() { MoveTo(0); }
    int FindIndexOf(const movie::DisplayObject& clip) const; // -1 for other clips
    int selectedIndex() const { return currentSelectedIndex; }

private:
    struct Place {
        int index;
        float base; // where that element begins
    };
    Place findIndex(float position) const;
    float extentOf(int index) const; // with the gap behind it
    void layOut(bool showsSelected);
    void moveContents(float offset);
    float pointerAt(const movie::MouseEvent& e) const;
    void dragBegin(movie::MouseEvent& e);
    void dragUpdate(movie::MouseEvent& e);
    void dragEnd(movie::MouseEvent& e);
    void onMouseUp(movie::Event& e);
    void onClick(movie::Event& e);
    bool isBeyondClick() const;
    void onItemClicked(movie::Event& e);
    void update();
    void leaveStage();

    const Clip _movie, Contents;
    const Direction direction;
    const Callbacks callbacks;
    const float padding;
    float viewport = 0, elementFixedSize, totalSize = 0;
    std::vector<Clip> items;
    std::vector<float> elementSizes;
    int numActiveElements = 0, currentBaseIndex = 0, currentSelectedIndex = -1;
    float currentBasePosition = 0;

    bool dragged = false, dragActive = false;
    int dragTouchID = -1;
    float dragMomentum = 0, dragLastPosition = 0;
    float dragPanelStartPosition = 0, dragMouseStartPosition = 0, dragMouseLastPosition = 0;
    std::shared_ptr<movie::Stage> _stage;
};

} // namespace ZOL
