#include "base/callbacklist.h"
#include "base/handle.h"
#include "base/membuf.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace {

struct Counted {
    Counted() { ++alive; }
    ~Counted() { --alive; }
    static inline int alive = 0;
    int value = 0;
};

/// Writes its letter down when it is called, and then does something to the list.
struct Listener {
    char letter;
    std::string* heard;
    std::function<void()> then;

    static void call(int, void* context, int, int) {
        auto* self = static_cast<Listener*>(context);
        *self->heard += self->letter;
        if (self->then)
            self->then();
    }
};

} // namespace

TEST(Handles, ShareOneObjectThatDiesWithTheLast) {
    {
        HANDLE_handle2<Counted> a;
        EXPECT_TRUE(a.IsEmpty());
        a->value = 5;
        HANDLE_handle2<Counted> b = a;
        a = HANDLE_handle2<Counted>();
        EXPECT_EQ(b->value, 5);
        EXPECT_EQ(Counted::alive, 1);

        HEAPHANDLE_handle2<Counted> c;
        EXPECT_FALSE(c);
        EXPECT_EQ(c.Get(), nullptr);
        c = std::make_unique<Counted>();
        const HEAPHANDLE_handle2<Counted> d = c;
        d->value = 7;
        EXPECT_EQ(c->value, 7);
    }
    EXPECT_EQ(Counted::alive, 0);
}

TEST(CallbackList, UsesSlotsAgain) {
    std::string heard;
    Listener a{'a', &heard}, b{'b', &heard}, c{'c', &heard};
    CALLBACKLIST list;
    EXPECT_EQ(list.Add(Listener::call, &a), 0);
    EXPECT_EQ(list.Add(Listener::call, &b), 1);
    list.Remove(0);
    list.Remove(-1);
    list.Remove(99);
    EXPECT_EQ(list.Add(Listener::call, &c), 0);
    list.CallAll(1, 2, 3);
    EXPECT_EQ(heard, "cb");
}

TEST(CallbackList, MayChangeWhileItCalls) {
    std::string heard;
    auto list = std::make_unique<CALLBACKLIST>();
    Listener a{'a', &heard}, b{'b', &heard}, c{'c', &heard}, late{'x', &heard};
    a.then = [&] {
        list->Remove(0); // itself
        list->Remove(1); // the next one
        list->Add(Listener::call, &late);
    };
    for (Listener* listener : {&a, &b, &c})
        list->Add(Listener::call, listener);
    list->CallAll(0, 0, 0);
    EXPECT_EQ(heard, "ac");

    heard.clear();
    c.then = [&] { list.reset(); };
    list->CallAll(0, 0, 0);
    EXPECT_EQ(heard, "c") << "a destroyed list calls nobody";
}

TEST(Blocks, GrowAndKeepTheirContent) {
    MEMBUF block(2);
    block.Append("ab", 2);
    EXPECT_EQ(std::string(block.GetData(), block.GetData() + block.GetSize()),
              std::string("\0\0ab", 4));
    block.Allocate(3);
    EXPECT_EQ(block.GetData()[2], 0);

    GROWBUF scratch(512);
    scratch.GetData()[511] = 7;
    scratch.SetUsed(1000);
    scratch.GetData()[999] = 1;
    EXPECT_EQ(scratch.GetData()[511], 7);
    EXPECT_EQ(scratch.GetUsed(), 1000u);
}
