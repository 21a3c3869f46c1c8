/*
 * Checks the coordinate conversions, draw order and life cycle of nodes, partly by number and
 * partly through probes that write to the journal. Several probes change the tree from inside a
 * draw, enter or exit call, and as a probe notes a call after its reaction, the text shows both
 * the order and that the node was still alive.
 */
#include "mirel2d/scene/Node.h"

#include "mirel2d/scene/Component.h"
#include "tests/engine/EngineTest.h"

namespace mirel2d::test {
namespace {

using NodeTest = EngineTest;

void expectNear(Vec2 actual, Vec2 expected) {
    EXPECT_NEAR(actual.x, expected.x, 1e-3);
    EXPECT_NEAR(actual.y, expected.y, 1e-3);
}

TEST_F(NodeTest, ScalesAndTurnsClockwiseAboutTheAnchor) {
    Node* parent = Node::create();
    Node* node = Node::create();
    parent->addChild(node);
    parent->setPosition(1000, 0);
    node->setContentSize({40, 20});
    node->setAnchorPoint({0.5f, 0.5f});
    node->setPosition(100, 100);
    EXPECT_EQ(node->getBoundingBox(), Rect(80, 90, 40, 20));

    node->setScale(2);
    node->setRotation(90);
    // (40, 10) lies (20, 0) from the anchor. Doubled that is (40, 0), turned clockwise (0, -40);
    // adding (100, 100) and the parent's (1000, 0) gives (1100, 60).
    expectNear(node->convertToWorldSpace({40, 10}), {1100, 60});
    expectNear(node->convertToNodeSpace({1100, 60}), {40, 10});
    expectNear(node->convertToNodeSpaceAR({1100, 60}), {20, 0});

    node->setRotation(0);
    node->setIgnoreAnchorPointForPosition(true);
    // The position now places the unscaled corner, so the anchor is at (120, 110). Scaling still
    // works about it: 40 and 20 to either side give (80, 90) to (160, 130).
    EXPECT_EQ(node->getBoundingBox(), Rect(80, 90, 80, 40));

    // A parent flattened to zero has no inverse; the converted point must then miss the node.
    parent->setScaleY(0);
    EXPECT_FALSE(Rect(0, 0, 40, 20).contains(node->convertToNodeSpace({10, 10})));
}

TEST_F(NodeTest, DrawsByZOrderThenByArrival) {
    Probe* parent = add(scene, "parent")->on("draw");
    add(parent, "top", 5)->on("draw");
    Probe* a = add(parent, "a")->on("draw");
    Probe* b = add(parent, "b")->on("draw");
    add(parent, "under", -1)->on("draw");
    add(a, "inner")->on("draw");
    step();
    EXPECT_EQ(journal.take(), "under.draw parent.draw a.draw inner.draw b.draw top.draw");

    // Setting the same z again counts as a new arrival, so a moves behind b in the order and is
    // drawn after it.
    a->setLocalZOrder(0);
    step();
    EXPECT_EQ(journal.take(), "under.draw parent.draw b.draw a.draw inner.draw top.draw");

    parent->sortChildren([](Node* left, Node* right) { return left->getName() < right->getName(); });
    a->setTag(7);
    b->setTag(7);
    // Both carry the tag and the first child wins; before the sort by name that was b.
    EXPECT_EQ(parent->getChildByTag(7), a);
    a->setVisible(false);
    step();
    EXPECT_EQ(journal.take(), "under.draw parent.draw b.draw top.draw");
}

TEST_F(NodeTest, TheTreeMayChangeWhileItIsDrawn) {
    Probe* parent = add(scene, "parent")->on("died");
    Probe* a = add(parent, "a");
    Probe* b = add(parent, "b")->on("draw");
    add(parent, "c")->on("draw");
    a->on("draw", [&] {
        a->removeFromParent();
        b->removeFromParent();
        add(parent, "new")->on("draw", [&] { parent->removeFromParent(); });
    });
    step();
    // b is skipped although it was next, and the new probe waits for the following frame.
    EXPECT_EQ(journal.take(), "a.draw c.draw");
    step();
    EXPECT_EQ(journal.take(), "c.draw new.draw parent.died");
}

TEST_F(NodeTest, EachNodeEntersAndExitsOnceWhateverTheHooksDo) {
    const auto parent = makeRef<Probe>(journal, "parent");
    Probe* a = add(parent, "a");
    const RefPtr<Probe> leaver = add(parent, "leaver");
    a->on("enter", [&] {
        const auto late = makeRef<Probe>(journal, "late");
        parent->addChild(late->on("enter")->on("shown")->on("exit"));
    });
    a->on("exit", [&] { a->removeFromParent(); });
    leaver->on("enter", [&] { leaver->removeFromParent(); })->on("exit")->on("shown");

    scene->addChild(parent);
    // late enters inside a's hook, before a's own note, and is not entered again by the walk over
    // the children. leaver is removed while entering, so its exit follows its enter and shown is
    // left out.
    EXPECT_EQ(journal.take(), "late.enter a.enter leaver.enter leaver.exit late.shown");
    EXPECT_FALSE(leaver->isRunning());
    scene->removeAllChildren();
    EXPECT_EQ(journal.take(), "a.exit late.exit");
}

TEST_F(NodeTest, ComponentsFollowTheirOwnerAndAreOneForEachName) {
    struct Counter : Component {
        Counter() { setName("counter"); }
        void onEnter() override { ++entered; }
        void onExit() override { --entered; }
        // Holds enters minus exits, so a second exit on destruction would show as -1.
        int entered = 0;
    };
    const auto counter = makeRef<Counter>();
    auto node = makeRef<Node>();
    EXPECT_TRUE(node->addComponent(counter));
    EXPECT_FALSE(node->addComponent(makeRef<Counter>()));
    scene->addChild(node);
    EXPECT_EQ(counter->entered, 1);

    node->removeFromParent();
    node.reset();
    EXPECT_EQ(counter->entered, 0);
    EXPECT_EQ(counter->getOwner(), nullptr);
}

} // namespace
} // namespace mirel2d::test
