#pragma once
#include "engine/core/callback.h"
#include "engine/core/list.h"
#include "engine/math/math.h"
#include <cstdint>
#include <optional>
#include <string>

// Fingers, mouse, keys and the device's sensors. The window, a test or a touch file feeds them; everybody else reads what was
// sampled at the start of the frame, so that all hooks of one frame see the same.
//
// While the app has a guest, each finger belongs to the side that it came down on, until it is lifted. The guest reads only its own:
// those on the app's buttons are not there for it. When it is held, its fingers rest where they are, and the app reads the others.
// One that is lifted meanwhile lets go of nothing: the guest goes on feeling it, and the next that comes down carries on from there.
//
// A press waits until it is sure that the guest is meant: while it can't be seen yet, and where a second tap on a button of the app's may
// have missed it. The guest then feels it as a new one, if it is still there.
namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

// A finger on the screen. One that was lifted is still listed, with phase Ended, in its last frame.
struct Touch {
    int fingerId = 0;  // lowest free number, kept while the finger is down
    Vector2 position;  // pixels, from the lower left corner
    Vector2 delta;     // since the last frame
    TouchPhase phase = TouchPhase::Began;
};

enum class Key {
    None,
    Escape,
    Return,
    Space,
    Tab,
    Backspace,
    Delete,
    Up,
    Down,
    Left,
    Right,
    Home,
    End,
    PageUp,
    PageDown,
    LeftShift,
    RightShift,
    LeftControl,
    RightControl,
    LeftAlt,
    RightAlt,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    Alpha0,
    Alpha1,
    Alpha2,
    Alpha3,
    Alpha4,
    Alpha5,
    Alpha6,
    Alpha7,
    Alpha8,
    Alpha9,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    Break,
    Menu,
    Count
};

class Input {
public:
    // The first finger also drives button 0 and the pointer. Down and Up hold for one frame; inside a physics step they
    // answer for everything since the last step, so that no tap falls between two steps.
    static bool ButtonDown(int button = 0);
    static bool ButtonHeld(int button = 0);
    static bool ButtonUp(int button = 0);
    static Vector2 pointerPosition();  // keeps its last value after the release
    // For a game that listens only at times: where the finger came down, once for each press, in the first frame in which anybody
    // asks. So one that came a little too early is heard as soon as the game listens, if it is still down then.
    static std::optional<Vector2> HearPress();

    static const List<Touch>& touches();
    static int touchCount() { return int(touches().size()); }
    static Touch GetTouch(int index) { return touches()[index]; }
    enum class Side { App, Guest };
    static const List<Touch>& touches(Side side);  // for the pass that turns them into events
    static bool multiTouch();                      // off: only the first finger of each side is reported
    static void multiTouch(bool on);
    static std::function<bool()> guestLoads;  // until its session ends

    // Escape is the phone's back key.
    static bool KeyDown(Key key);
    static bool KeyHeld(Key key);
    static bool KeyUp(Key key);
    static bool AnyKeyDown();                     // any key, button or finger
    static std::string typed();                   // what was typed in this frame, UTF-8; a backspace is "\b"
    static std::string Edited(std::string text);  // with that added, or rubbed out

    static float Axis(const std::string& name);  // "Mouse X", "Mouse Y", "Mouse ScrollWheel", "Horizontal", "Vertical", "Jump"
    static float wheel();
    static bool gyroEnabled();
    static void gyroEnabled(bool on);
    static Vector3 rotationRate();  // radians a second, device axes; zero while the gyroscope is off

    // ---- feeding ------------------------------------------------------------------------------------------------
    // Events wait for the next frame. A finger, button or key that goes down and up again in between keeps its release
    // for the frame after, so that no tap is lost.
    static void FeedTouch(int64_t finger, TouchPhase phase, Vector2 position);  // `finger`: any number that names it
    static void FeedMouse(Vector2 position);
    static void FeedButton(int button, bool down);
    static void FeedWheel(float turn);
    static void FeedKey(Key key, bool down);
    static void FeedText(const std::string& utf8);
    static void FeedRotation(Vector3 rate);
    static void FeedFocusLost();  // every touch ends as Canceled, keys and buttons are released

    static bool mouseIsFinger;  // at a desk the left button is a finger, since the games are made for phones

    static void Sample();    // the frame begins
    static void StepDone();  // a physics step has run: its latches are empty
    static void Reset();     // nothing is down, nothing waits
};

}
