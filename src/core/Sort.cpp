#include "core/Sort.h"

#include <algorithm>
#include <numeric>

namespace QuenCore::detail {
namespace {

constexpr std::size_t kRun = 8;

void insertionSort(std::uint32_t* order, std::size_t count, CompareAt compare) {
    for (std::size_t i = 1; i < count; i++) {
        const std::uint32_t moving = order[i];
        std::size_t place = i;
        while (place > 0 && compare(order[place - 1], moving) > 0) {
            order[place] = order[place - 1];
            place--;
        }
        order[place] = moving;
    }
}

} // namespace

void mergeSort(std::uint32_t* order, std::uint32_t* scratch, std::size_t count, CompareAt compare) {
    std::iota(order, order + count, 0u);
    for (std::size_t begin = 0; begin < count; begin += kRun) {
        insertionSort(order + begin, std::min(kRun, count - begin), compare);
    }
    for (std::size_t run = kRun; run < count; run *= 2) {
        std::copy(order, order + count, scratch);
        for (std::size_t begin = 0; begin < count; begin += 2 * run) {
            std::size_t left = begin, right = std::min(begin + run, count), to = begin;
            const std::size_t leftEnd = right, rightEnd = std::min(right + run, count);
            if (right == rightEnd || compare(scratch[right - 1], scratch[right]) <= 0) continue; // in order already
            while (left < leftEnd && right < rightEnd) {
                order[to++] = compare(scratch[left], scratch[right]) > 0 ? scratch[right++] : scratch[left++];
            }
            to = std::copy(scratch + left, scratch + leftEnd, order + to) - order;
            std::copy(scratch + right, scratch + rightEnd, order + to);
        }
    }
}

} // namespace QuenCore::detail
