/*
 * Ends marks and what they stand for: the target counts as one holder, so a Mark goes only when
 * target and Refs have all let go.
 */
#include "platform/engine/Ref.h"

#include "core/Errors.h"

namespace engine {

namespace detail {

void Mark::release() {
    const std::uint32_t before = holders.fetch_sub(1, std::memory_order_acq_rel);
    // At 2 only the target's own hold is left. Deleting the target releases once more and, unless
    // a new Ref was kept, finds 1 here.
    if (before == 1) {
        delete this;
    } else if (before == 2 && isOwner) {
        isOwner = false; // its destructor may hand out Refs
        delete target;
    }
}

void refuseNone() { throw QuenCore::NullReferenceError("call through a reference to nothing"); }

} // namespace detail

Referable::~Referable() {
    markGone();
    if (!mark_) return;
    if (mark_->target == this) mark_->target = nullptr;
    mark_->release();
}

void Referable::markGone() {
    destroyed_ = true;
    if (mark_) mark_->gone.store(true, std::memory_order_release);
}

void Referable::leaveStandIn(Referable* standIn) {
    if (mark_) mark_->target = standIn;
}

detail::Mark* Referable::mark() const {
    if (!mark_) {
        mark_ = new detail::Mark(const_cast<Referable*>(this));
        mark_->gone = destroyed_;
    }
    return mark_;
}

} // namespace engine
