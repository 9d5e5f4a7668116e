/*
 * Checks that required() and provided() find the latest provision still alive, whatever the order
 * they end in, and that without any the first throws and the second returns null.
 */
#include "vocabulary/Provided.h"

#include <gtest/gtest.h>

#include <optional>

namespace {

TEST(Provision, HidesAnEarlierOneWhileItLives) {
    struct Number {
        int value;
    };
    Number one{1}, two{2}, three{3};
    std::optional<Provision<Number>> first(one), second(two), third(three);
    second.reset(); // out of turn
    EXPECT_EQ(required<Number>().value, 3);
    third.reset();
    EXPECT_EQ(required<Number>().value, 1);
    first.reset();
    EXPECT_EQ(provided<Number>(), nullptr);
    EXPECT_THROW(required<Number>(), std::logic_error);
}

} // namespace
