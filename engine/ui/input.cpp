#include "engine/ui/input.h"
#include "engine/core/describe.h"
#include "engine/core/engine.h"
#include <deque>

namespace engine {

namespace {

constexpr int64_t MouseFinger = -1;
constexpr float AxisPerPixel = 0.05f;  // "Mouse X" for one pixel of movement

struct Fed {
    enum Kind { Finger, Mouse, Button, Wheel, KeyChange, Text, FocusLost } kind;
    int64_t source = 0;                    // a finger, button or key
    TouchPhase phase = TouchPhase::Began;  // Began and Ended also stand for down and up
    Vector2 position{};
    float turn = 0;
    std::string text{};

    // Whether this has to wait for the next frame once `earlier` has gone down or up in this one.
    bool Follows(const Fed& earlier) const {
        if (kind == Mouse) return earlier.kind == Button || (earlier.kind == Finger && earlier.source == MouseFinger);
        return kind == FocusLost || (kind == earlier.kind && source == earlier.source);
    }
};

// A button or key: what holds now, in this frame, and since the last physics step.
struct Switch {
    bool held = false, down = false, up = false, stepDown = false, stepUp = false;
    void Set(bool on) {
        if (on == held) return;
        held = on;
        (on ? down : up) = true;
        (on ? stepDown : stepUp) = true;
    }
    bool Down() const { return Time::inFixedStep() ? stepDown : down; }
    bool Up() const { return Time::inFixedStep() ? stepUp : up; }
};

struct State {
    std::deque<Fed> queue;
    List<Touch> touches;
    std::vector<int64_t> sources;  // whose touch it is, beside `touches`
    int64_t primary = 0;           // the finger that drives the pointer
    bool primaryDown = false;
    Switch buttons[3], keys[int(Key::Count)];
    Vector2 pointer, moved;
    float wheel = 0;
    std::string typed;
    Vector3 rotation;
    bool multiTouch = true, gyro = false;
} now;

void EndTouch(size_t i, TouchPhase phase) {
    now.touches[i].phase = phase;
    if (now.primaryDown && now.sources[i] == now.primary) {
        now.primaryDown = false;
        now.buttons[0].Set(false);
    }
}

void MovePointer(Vector2 to) { now.moved += to - std::exchange(now.pointer, to); }

void ApplyFinger(const Fed& e) {
    size_t i = 0;
    while (i < now.sources.size() && !(now.sources[i] == e.source && now.touches[i].phase < TouchPhase::Ended)) ++i;
    bool known = i < now.sources.size();
    if (e.phase == TouchPhase::Began) {
        bool alone = std::none_of(now.touches.begin(), now.touches.end(), [](auto& t) { return t.phase < TouchPhase::Ended; });
        if (known || (!now.multiTouch && !alone)) return;
        int id = 0;
        while (std::any_of(now.touches.begin(), now.touches.end(), [&](auto& t) { return t.fingerId == id; })) ++id;
        now.touches.Add({id, e.position, {}, TouchPhase::Began});
        now.sources.push_back(e.source);
        if (!now.primaryDown) {
            now.primaryDown = true;
            now.primary = e.source;
            now.pointer = e.position;
            now.buttons[0].Set(true);
        }
        return;
    }
    if (!known) return;
    auto& t = now.touches[i];
    t.delta += e.position - std::exchange(t.position, e.position);
    if (t.delta.x != 0 || t.delta.y != 0) t.phase = TouchPhase::Moved;
    if (now.primaryDown && now.primary == e.source) MovePointer(e.position);
    if (e.phase >= TouchPhase::Ended) EndTouch(i, e.phase);
}

void Apply(const Fed& e) {
    switch (e.kind) {
    case Fed::Finger: ApplyFinger(e); break;
    case Fed::Mouse: MovePointer(e.position); break;
    case Fed::Button: now.buttons[e.source].Set(e.phase == TouchPhase::Began); break;
    case Fed::Wheel: now.wheel += e.turn; break;
    case Fed::KeyChange: now.keys[e.source].Set(e.phase == TouchPhase::Began); break;
    case Fed::Text: now.typed += e.text; break;
    case Fed::FocusLost:
        for (size_t i = 0; i < now.touches.size(); ++i)
            if (now.touches[i].phase < TouchPhase::Ended) EndTouch(i, TouchPhase::Canceled);
        for (auto& b : now.buttons) b.Set(false);
        for (auto& k : now.keys) k.Set(false);
    }
}

bool Turns(const Fed& e) { return e.kind == Fed::Finger || e.kind == Fed::Button || e.kind == Fed::KeyChange; }

const AtStage sampled(Stage::Input, Input::Sample);
const AtStage stepped(Stage::Physics, Input::StepDone);
const AtStage stopped(Stage::Stopped, Input::Reset);
const Setting kept([] { return [on = Input::multiTouch()] { Input::multiTouch(on); }; });

}

bool Input::mouseIsFinger = true;

void Input::Sample() {
    for (size_t i = now.touches.size(); i--;) {
        auto& t = now.touches[i];
        if (t.phase >= TouchPhase::Ended) {
            now.touches.RemoveAt(int(i));
            now.sources.erase(now.sources.begin() + i);
        } else {
            t.phase = TouchPhase::Stationary;
            t.delta = {};
        }
    }
    for (auto& b : now.buttons) b.down = b.up = false;
    for (auto& k : now.keys) k.down = k.up = false;
    now.moved = {};
    now.wheel = 0;
    now.typed.clear();

    // Going down or up takes a whole frame: what the same finger does after it waits, with everything that follows it.
    std::deque<Fed> queue = std::move(now.queue), later;
    now.queue.clear();
    std::vector<Fed> turned;
    bool allWait = false;  // behind a loss of focus, which must not end what came after it
    for (auto& e : queue) {
        if (allWait || std::any_of(turned.begin(), turned.end(), [&](auto& t) { return e.Follows(t); })) {
            allWait |= e.kind == Fed::FocusLost;
            later.push_back(std::move(e));
            continue;
        }
        Apply(e);
        if (Turns(e) && e.phase != TouchPhase::Moved && e.phase != TouchPhase::Stationary) turned.push_back(e);
    }
    now.queue = std::move(later);
}

void Input::StepDone() {
    for (auto& b : now.buttons) b.stepDown = b.stepUp = false;
    for (auto& k : now.keys) k.stepDown = k.stepUp = false;
}

void Input::Reset() { now = {}; }

bool Input::ButtonDown(int b) { return b >= 0 && b < 3 && now.buttons[b].Down(); }
bool Input::ButtonHeld(int b) { return b >= 0 && b < 3 && now.buttons[b].held; }
bool Input::ButtonUp(int b) { return b >= 0 && b < 3 && now.buttons[b].Up(); }
Vector2 Input::pointerPosition() { return now.pointer; }
const List<Touch>& Input::touches() { return now.touches; }
bool Input::multiTouch() { return now.multiTouch; }
void Input::multiTouch(bool on) { now.multiTouch = on; }

static bool Known(Key k) { return unsigned(k) < unsigned(Key::Count); }  // scripts may name any number
bool Input::KeyDown(Key k) { return Known(k) && now.keys[int(k)].Down(); }
bool Input::KeyHeld(Key k) { return Known(k) && now.keys[int(k)].held; }
bool Input::KeyUp(Key k) { return Known(k) && now.keys[int(k)].Up(); }
bool Input::AnyKeyDown() {
    auto down = [](const Switch& s) { return s.Down(); };
    return std::any_of(std::begin(now.buttons), std::end(now.buttons), down) || std::any_of(std::begin(now.keys), std::end(now.keys), down);
}
std::string Input::typed() { return now.typed; }
std::string Input::Edited(std::string text) {
    for (char c : now.typed) {
        if (c != '\b') {
            text += c;
            continue;
        }
        while (!text.empty() && (text.back() & 0xc0) == 0x80) text.pop_back();  // the further bytes of the last letter
        if (!text.empty()) text.pop_back();
    }
    return text;
}

float Input::Axis(const std::string& name) {
    auto pair = [](Key less, Key less2, Key more, Key more2) {
        return float((KeyHeld(more) || KeyHeld(more2)) - (KeyHeld(less) || KeyHeld(less2)));
    };
    if (name == "Mouse X") return now.moved.x * AxisPerPixel;
    if (name == "Mouse Y") return now.moved.y * AxisPerPixel;
    if (name == "Mouse ScrollWheel") return now.wheel;
    if (name == "Horizontal") return pair(Key::Left, Key::A, Key::Right, Key::D);
    if (name == "Vertical") return pair(Key::Down, Key::S, Key::Up, Key::W);
    if (name == "Jump") return KeyHeld(Key::Space);
    return 0;
}
float Input::wheel() { return now.wheel; }
bool Input::gyroEnabled() { return now.gyro; }
void Input::gyroEnabled(bool on) { now.gyro = on; }
Vector3 Input::rotationRate() { return now.gyro ? now.rotation : Vector3(); }

void Input::FeedTouch(int64_t finger, TouchPhase phase, Vector2 position) { now.queue.push_back({Fed::Finger, finger, phase, position}); }
void Input::FeedMouse(Vector2 position) {
    now.queue.push_back({Fed::Mouse, 0, TouchPhase::Moved, position});
    if (mouseIsFinger) FeedTouch(MouseFinger, TouchPhase::Moved, position);
}
void Input::FeedButton(int button, bool down) {
    auto phase = down ? TouchPhase::Began : TouchPhase::Ended;
    if (button < 0 || button > 2) return;
    if (button || !mouseIsFinger) {
        now.queue.push_back({Fed::Button, button, phase});
        return;
    }
    Vector2 place = now.pointer;  // where the mouse will be when this is reached
    for (auto& e : now.queue)
        if (e.kind == Fed::Mouse) place = e.position;
    FeedTouch(MouseFinger, phase, place);
}
void Input::FeedWheel(float turn) { now.queue.push_back({.kind = Fed::Wheel, .turn = turn}); }
void Input::FeedKey(Key key, bool down) {
    if (key > Key::None && key < Key::Count) now.queue.push_back({Fed::KeyChange, int(key), down ? TouchPhase::Began : TouchPhase::Ended});
}
void Input::FeedText(const std::string& utf8) { now.queue.push_back({.kind = Fed::Text, .text = utf8}); }
void Input::FeedRotation(Vector3 rate) { now.rotation = rate; }
void Input::FeedFocusLost() { now.queue.push_back({.kind = Fed::FocusLost}); }

}

DESCRIBE(engine::TouchPhase) { VALUES(Began, Moved, Stationary, Ended, Canceled) }
DESCRIBE(engine::Touch) { FIELDS(fingerId, position, delta, phase) }
DESCRIBE(engine::Key) {
    VALUES(None, Escape, Return, Space, Tab, Backspace, Delete, Up, Down, Left, Right, Home, End, PageUp, PageDown)
    VALUES(LeftShift, RightShift, LeftControl, RightControl, LeftAlt, RightAlt)
    VALUES(A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z)
    VALUES(Alpha0, Alpha1, Alpha2, Alpha3, Alpha4, Alpha5, Alpha6, Alpha7, Alpha8, Alpha9)
    VALUES(F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, Break, Menu)
}
DESCRIBE(engine::Input) {
    STATICS(mouseIsFinger)
    VIEWS(pointerPosition, touches, touchCount, multiTouch, wheel, gyroEnabled, rotationRate, typed)
    METHODS(ButtonDown, ButtonHeld, ButtonUp, GetTouch, KeyDown, KeyHeld, KeyUp, AnyKeyDown, Axis)
}
