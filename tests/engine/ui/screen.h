/*
 * Starts an engine without a window before each test and turns touches given in canvas units into
 * engine input. Objects from Make and touches through Pixel are both measured from the middle, so
 * one pair of numbers serves to place a control on the canvas and to hit it. Each touch step runs
 * one frame before it returns.
 */
#pragma once
#include "engine/core/engine.h"
#include "engine/draw/screen.h"
#include "engine/ui/controls/controls.h"
#include <gtest/gtest.h>

// A headless engine with one overlay canvas, an event system and a finger.
namespace engine {

struct UiTest : testing::Test {
    Ref<Canvas> canvas;
    // Set before the constructor's body runs, so errors logged by Start count too.
    int errorsBefore = LoggedErrors();
    int Errors() const { return LoggedErrors() - errorsBefore; }

    UiTest() {
        Options o;
        o.headless = true;
        o.frameSeconds = 0.02;
        Start(o);
        CreateObject("EventSystem")->AddComponent<EventSystem>();
        canvas = CreateObject("Canvas")->AddComponent<Canvas>();
        canvas->object->AddComponent<UiRaycaster>();
    }
    void TearDown() override {
        // Let go before Stop, while the engine still runs.
        canvas = {};
        Stop();
    }

    // Sizes and places are canvas units from the middle of the parent.
    template<class T = Image> Ref<T> Make(const char* name, Vector2 at, Vector2 size, Ref<Transform> parent = {}) {
        auto o = CreateObject(name, parent ? parent : canvas->transform);
        auto c = o->AddComponent<T>();
        auto r = o->GetComponent<RectTransform>();
        r->sizeDelta(size);
        r->anchoredPosition(at);
        return c;
    }
    Vector2 Pixel(Vector2 fromMiddle) { return Vector2(Screen::width / 2.f, Screen::height / 2.f) + fromMiddle; }
    void Finger(TouchPhase phase, Vector2 fromMiddle, int finger = 0) {
        Input::FeedTouch(finger, phase, Pixel(fromMiddle));
        Frame();
    }
    void Tap(Vector2 at) {
        Finger(TouchPhase::Began, at);
        Finger(TouchPhase::Ended, at);
    }
    void Drag(Vector2 from, Vector2 to, int steps = 4) {
        Finger(TouchPhase::Began, from);
        // From 0 to 100 in 4 steps gives 25, 50, 75, 100: the last move already reaches the end.
        for (int i = 1; i <= steps; ++i) Finger(TouchPhase::Moved, from + (to - from) * (float(i) / float(steps)));
        Finger(TouchPhase::Ended, to);
    }
};

}
