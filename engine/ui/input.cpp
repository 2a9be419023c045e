#include "engine/ui/input.h"
#include "engine/core/describe.h"
#include "engine/core/engine.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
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
    bool hasWaited = false;  // a press of which it is known by now that the guest is meant
    float left = 1;          // of the way to the place of a move: what is still to come
    float share = 1;         // the part of that which this frame brings

    bool Presses() const { return kind == Finger && phase == TouchPhase::Began; }
    bool Lifts() const { return kind == Finger && phase >= TouchPhase::Ended; }
    bool Moves() const { return kind == Mouse || (kind == Finger && (phase == TouchPhase::Moved || phase == TouchPhase::Stationary)); }
    bool IsOfSame(const Fed& other) const { return kind == other.kind && source == other.source; }
    // Whether this has to wait for the next frame once `earlier` has gone down or up in this one, or is still on its way.
    bool Follows(const Fed& earlier) const {
        if (kind == Mouse) return earlier.kind == Button || (earlier.kind == Finger && earlier.source == MouseFinger);
        return kind == FocusLost || (kind == Button && earlier.kind == Mouse) || IsOfSame(earlier);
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

struct Source {
    int64_t finger = 0;
    Vector2 pressed{};    // where it came down, as it is felt
    Vector2 shift{};      // how far it has moved unseen, while its side was held
    bool lifted = false;  // in that time: it is felt where it was
};

struct Fingers {
    List<Touch> touches;
    std::vector<Source> sources;  // whose touch it is, beside `touches`
    int primary = 0;              // the number of the finger that drives the pointer
    bool primaryDown = false;
    Switch button;  // the first one
    Vector2 pointer, moved, pressed;
    enum { Unheard, HeardNow, Heard } press = Heard;

    // Of this finger, or of any; none unless it is down.
    std::optional<size_t> TouchOf(std::optional<int64_t> finger = {}) const {
        for (size_t i = 0; i < touches.size(); ++i)
            if (sources[i].finger == finger.value_or(sources[i].finger) && !sources[i].lifted && touches[i].phase < TouchPhase::Ended)
                return i;
        return {};
    }
    void ReleasePointer() {
        primaryDown = false;
        button.Set(false);
    }
    void End(size_t i, TouchPhase phase) {
        touches[i].phase = phase;
        if (primaryDown && touches[i].fingerId == primary) ReleasePointer();
    }
    void MovePointer(Vector2 to) { moved += to - std::exchange(pointer, to); }
    // Who comes back carries on with the nearest finger that was lifted unseen.
    bool CarryOn(int64_t finger, Vector2 place) {
        Source* nearest = nullptr;
        for (size_t i = 0; i < touches.size(); ++i) {
            const Vector2 shift = touches[i].position - place;
            if (!sources[i].lifted || (nearest && nearest->shift.length() <= shift.length())) continue;
            nearest = &sources[i];
            nearest->pressed = touches[i].position;
            nearest->shift = shift;
        }
        if (nearest) {
            nearest->finger = finger;
            nearest->lifted = false;
        }
        return nearest;
    }
    void BeginFrame() {
        for (size_t i = touches.size(); i--;)
            if (touches[i].phase >= TouchPhase::Ended) {
                touches.RemoveAt(int(i));
                sources.erase(sources.begin() + long(i));
            }
        button.down = button.up = false;
        if (press == HeardNow) press = Heard;
        moved = {};
        for (size_t i = 0; i < touches.size(); ++i) {
            touches[i].phase = TouchPhase::Stationary;
            touches[i].delta = {};
        }
    }
};

// A press that may not be meant for the guest. As soon as that is sure, the guest feels it; what is lifted before, nobody has felt.
struct Doubtful {
    int64_t finger;
    Vector2 from, at;
    bool mayBeSecondTap = false, lifted = false;
    double since = Time::unscaledTime();
};

struct State {
    std::deque<Fed> queue;
    Fingers app, guest;
    std::vector<Doubtful> doubtful;            // in the order in which they came down
    Switch buttons[3], keys[int(Key::Count)];  // the first button is a finger's
    Vector2 mouse;
    float wheel = 0;
    std::string typed;
    Vector3 rotation;
    bool multiTouch = true, gyro = false;
    Vector2 lifted;  // where, and when, the app's last finger went up, and which
    double liftedAt = -Infinity;
    int64_t liftedOf = 0;
    std::optional<int64_t> otherFinger;  // the last one before it
} now;

Fingers& Shown() { return Guest::present() && !Guest::held() ? now.guest : now.app; }
Switch& ButtonOf(int i) { return i ? now.buttons[i] : Shown().button; }

bool OnButtonOfApp(Vector2 place) {
    auto front = InFrontAt(place);
    return front && !front->mark().guests();
}

Fingers& SideOf(const Fed& e) {
    const bool free = Guest::present() && (!Guest::held() || Input::guestLoads()) && (e.hasWaited || !OnButtonOfApp(e.position));
    return free ? now.guest : now.app;
}

// The first tap has pressed a button of the app's, which may be gone by now: nobody has seen yet what has come in its place.
// Some phones number each touch anew, so only a number that was there before tells that another finger plays.
bool MayBeSecondTap(const Fed& e) {
    constexpr float Longest = 0.4f, Widest = 1 / 6.f;  // seconds, and a part of the screen's width
    return e.source != now.otherFinger && Time::unscaledTime() < now.liftedAt + Longest &&
           Vector2::Distance(e.position, now.lifted) < float(Screen::width) * Widest;
}
bool Rests(Vector2 from, Vector2 at) {
    constexpr float Trembling = 1 / 30.f;  // of the screen's width
    return Vector2::Distance(from, at) <= float(Screen::width) * Trembling;
}
bool InDoubt(const Doubtful& press) {
    constexpr float Tap = 0.2f;  // seconds
    if (PictureIsKept() || Input::guestLoads()) return true;
    return press.mayBeSecondTap && Rests(press.from, press.at) && Time::unscaledTime() < press.since + Tap;
}
// It comes down where it did, and then goes to where it is.
void FeedMeant() {
    std::vector<Fed> meant;
    std::erase_if(now.doubtful, [&](auto& press) {
        if (&Shown() != &now.guest || InDoubt(press)) return press.lifted;
        meant.push_back({.kind = Fed::Finger, .source = press.finger, .position = press.from, .hasWaited = true});
        meant.push_back({Fed::Finger, press.finger, TouchPhase::Moved, press.at});
        if (press.lifted) meant.push_back({Fed::Finger, press.finger, TouchPhase::Ended, press.at});
        return true;
    });
    now.queue.insert(now.queue.begin(), meant.begin(), meant.end());
}

bool AtEdge(Vector2 place) {
    constexpr float Edge = 0.06f;  // of the screen's width
    const float width = float(Screen::width);
    return std::min(place.x, width - place.x) < width * Edge;
}
// A thumb that holds the phone often touches the glass at its edge, and stays there: it gives way to the finger that plays. Who follows
// several fingers goes on feeling it.
bool OnlyHoldsPhone(const Fingers& side) {
    if (!side.primaryDown || !AtEdge(side.pressed) || !Rests(side.pressed, side.pointer)) return false;
    return !side.sources[size_t(std::ranges::find(side.touches, side.primary, &Touch::fingerId) - side.touches.begin())].lifted;
}
void LetGoOfPhone(Fingers& side) { now.multiTouch ? side.ReleasePointer() : side.End(*side.TouchOf(), TouchPhase::Canceled); }

// Who comes back holds the phone first: what such a thumb carries on is for the next finger.
void TakeFromThumb(Fingers& side) {
    if (std::ranges::any_of(side.sources, &Source::lifted)) return;
    for (size_t i = 0; i < side.touches.size(); ++i) {
        const Vector2 felt = side.touches[i].position;
        Source& source = side.sources[i];
        source.lifted = !AtEdge(felt) && AtEdge(felt - source.shift) && Rests(source.pressed, felt);
    }
}

// Who comes back and taps another button doesn't mean to carry on.
void LetGoForButton(Fingers& side, Vector2 place) {
    auto buttonAt = [](Vector2 at) { return HandlerOf(InFrontAt(at), PointerHook::Click); };
    for (size_t i = 0; i < side.touches.size(); ++i)
        if (auto button = side.sources[i].lifted ? buttonAt(place) : nullptr; button && button != buttonAt(side.touches[i].position))
            side.End(i, TouchPhase::Canceled);
}

// No finger comes down in the frame in which another is lifted: who follows the pointer would take it for a jump.
bool ComesTooSoon(const Fingers& side, const std::deque<Fed>& later) {
    return side.button.up || std::ranges::any_of(later, &Fed::Lifts) ||
           std::ranges::any_of(side.touches, [](auto& t) { return t.phase >= TouchPhase::Ended; });
}

void PutDown(const Fed& e) {
    Fingers& side = SideOf(e);
    const bool besideGuest = Guest::present() && &side == &now.app;
    if (side.CarryOn(e.source, e.position)) return;
    if (!now.multiTouch && !besideGuest && side.TouchOf()) return;
    int id = besideGuest ? 10 : 0;  // guests count their fingers from 0
    auto has = [&](const Fingers& f) { return std::ranges::count(f.touches, id, &Touch::fingerId) > 0; };
    while (has(now.app) || has(now.guest)) ++id;
    side.touches.Add({id, e.position, {}, TouchPhase::Began});
    side.sources.push_back({e.source, e.position});
    if (side.primaryDown) return;
    side.primaryDown = true;
    side.primary = id;
    side.pointer = side.pressed = e.position;
    side.press = Fingers::Unheard;
    side.button.Set(true);
}

// What has moved since the last picture has its way shared among the frames up to the next one, place by place: a quick curve stays one.
// `due` tells how many places a finger comes to in this frame.
void TakeShare(Fed& e, float& due) {
    constexpr float Rounding = 1e-3f;
    e.share = due > e.left - Rounding ? 1 : due / e.left;
    due -= e.left * e.share;
    e.left -= e.left * e.share;
}
Vector2 Towards(const Fed& e, Vector2 to, Vector2 from) { return e.share < 1 ? Vector2::Lerp(from, to, e.share) : to; }

// Many rules follow a finger only while it is down: they would miss how far it went in the frame of its lift. A tap may slip.
bool HasJustMoved(int64_t finger) {
    constexpr float Slip = 10;  // pixels
    const Fingers& side = Guest::held() || now.app.TouchOf(finger) ? now.app : now.guest;
    const auto i = side.TouchOf(finger);
    return i && side.touches[*i].phase == TouchPhase::Moved &&
           Vector2::Distance(side.touches[*i].position, side.sources[*i].pressed) > Slip;
}

void ApplyFinger(const Fed& e) {
    if (const auto press = std::ranges::find(now.doubtful, e.source, &Doubtful::finger); press != now.doubtful.end()) {
        press->at = e.position;
        press->lifted = e.Lifts();
        if (e.phase == TouchPhase::Canceled) now.doubtful.erase(press);
        return;
    }
    Fingers& side = now.app.TouchOf(e.source) ? now.app : now.guest;
    const auto i = side.TouchOf(e.source);
    if (e.phase == TouchPhase::Began) return i ? void() : PutDown(e);
    if (!i) return;
    Touch& t = side.touches[*i];
    Source& source = side.sources[*i];
    if (&side == &now.guest && Guest::held()) {
        source.shift = t.position - e.position;
        source.lifted = e.Lifts();
        return;
    }
    Vector2 place = e.position + source.shift;
    if (e.Moves()) place = Towards(e, place, t.position);
    t.delta += place - std::exchange(t.position, place);
    if (t.delta.x != 0 || t.delta.y != 0) t.phase = TouchPhase::Moved;
    if (side.primaryDown && side.primary == t.fingerId) side.MovePointer(place);
    if (!e.Lifts()) return;
    side.End(*i, e.phase);
    for (size_t j = 0; j < side.touches.size(); ++j)  // who has come back with one finger doesn't mean to carry on with the others
        if (side.sources[j].lifted) side.End(j, TouchPhase::Canceled);
    if (&side != &now.app) return;
    now.lifted = place;
    now.liftedAt = Time::unscaledTime();
    if (e.source != now.liftedOf) now.otherFinger = std::exchange(now.liftedOf, e.source);
}

void LetGoOfAll() {
    now.doubtful.clear();
    for (auto* side : {&now.app, &now.guest})
        for (size_t i = 0; i < side->touches.size(); ++i) {
            if (side->touches[i].phase >= TouchPhase::Ended) continue;
            if (side == &now.guest && Guest::held()) side->sources[i].lifted = true;
            else side->End(i, TouchPhase::Canceled);
        }
    now.app.button.Set(false);
    for (auto& b : now.buttons) b.Set(false);
    for (auto& k : now.keys) k.Set(false);
}

void Apply(const Fed& e) {
    switch (e.kind) {
    case Fed::Finger: ApplyFinger(e); break;
    case Fed::Mouse:
        if (!Shown().primaryDown) Shown().MovePointer(Towards(e, e.position, Shown().pointer));  // else the finger does
        break;
    case Fed::Button: ButtonOf(int(e.source)).Set(e.phase == TouchPhase::Began); break;
    case Fed::Wheel: now.wheel += e.turn; break;
    case Fed::KeyChange: now.keys[e.source].Set(e.phase == TouchPhase::Began); break;
    case Fed::Text: now.typed += e.text; break;
    case Fed::FocusLost: LetGoOfAll();
    }
}

bool Turns(const Fed& e) { return !e.Moves() && (e.kind == Fed::Finger || e.kind == Fed::Button || e.kind == Fed::KeyChange); }

const AtStage sampled(Stage::Input, Input::Sample);
const AtStage stepped(Stage::Physics, Input::StepDone);
const AtStage stopped(Stage::Stopped, Input::Reset);
bool NobodyLoads() { return false; }
// The next level feels no finger of this one's: neither what was lifted in a pause, nor a thumb that rests on the glass.
void ForgetGuests() {
    Input::guestLoads = NobodyLoads;
    now.doubtful.clear();
    for (auto& t : now.guest.touches) t.phase = TouchPhase::Canceled;
    now.guest.primaryDown = false;
    now.guest.button = {};
}
const Setting kept([] {
    return [on = Input::multiTouch()] {
        Input::multiTouch(on);
        ForgetGuests();
    };
});

}

bool Input::mouseIsFinger = true;
std::function<bool()> Input::guestLoads = NobodyLoads;

void Input::Sample() {
    now.app.BeginFrame();
    if (Guest::held()) StepDone();  // what is pressed meanwhile waits for no step
    else now.guest.BeginFrame();
    for (auto& b : now.buttons) b.down = b.up = false;
    for (auto& k : now.keys) k.down = k.up = false;
    now.wheel = 0;
    now.typed.clear();

    FeedMeant();
    // Going down or up takes a whole frame: what the same finger does after it waits, with everything that follows it.
    std::deque<Fed> queue = std::move(now.queue), later;
    now.queue.clear();
    std::vector<Fed> turned;
    std::map<std::pair<int, int64_t>, float> due;
    for (auto& e : queue)
        if (e.Moves()) due[{e.kind, e.source}] += e.left / float(Time::framesToPicture() + 1);
    bool allWait = false;  // behind a loss of focus, which must not end what came after it
    for (auto& e : queue) {
        bool waits = allWait || std::ranges::any_of(turned, [&](auto& t) { return e.Follows(t); });
        waits |= e.Lifts() && HasJustMoved(e.source);
        if (!waits && e.Presses()) {
            Fingers& side = SideOf(e);
            const bool ofGuest = &side == &now.guest, lifts = std::ranges::any_of(later, &Fed::Lifts);
            if (ofGuest) TakeFromThumb(side);
            const bool givesWay = ofGuest && !lifts && OnlyHoldsPhone(side);
            const bool counts = now.multiTouch ? !side.TouchOf(e.source) : givesWay || !side.TouchOf();
            const Doubtful press{e.source, e.position, e.position, MayBeSecondTap(e)};
            if (ofGuest && counts && !e.hasWaited && InDoubt(press)) {
                now.doubtful.push_back(press);
                continue;
            }
            waits = givesWay && side.button.down;
            if (!waits) {
                if (givesWay) LetGoOfPhone(side);
                LetGoForButton(side, e.position);
                waits = ComesTooSoon(side, later);
            }
        }
        if (waits) {
            allWait |= e.kind == Fed::FocusLost;
            turned.push_back(e);
            later.push_back(std::move(e));
            continue;
        }
        if (e.Moves()) TakeShare(e, due[{e.kind, e.source}]);
        const bool arrivesLater = e.share < 1;
        Apply(e);
        if (Turns(e) || arrivesLater) turned.push_back(e);
        if (arrivesLater) later.push_back(std::move(e));
    }
    now.queue = std::move(later);
}

void Input::StepDone() {
    auto done = [](Switch& s) { s.stepDown = s.stepUp = false; };
    done(now.app.button);
    if (!Guest::held()) done(now.guest.button);
    std::ranges::for_each(now.buttons, done);
    std::ranges::for_each(now.keys, done);
}

void Input::Reset() { now = {}; }

bool Input::ButtonDown(int b) { return b >= 0 && b < 3 && ButtonOf(b).Down(); }
bool Input::ButtonHeld(int b) { return b >= 0 && b < 3 && ButtonOf(b).held; }
bool Input::ButtonUp(int b) { return b >= 0 && b < 3 && ButtonOf(b).Up(); }
Vector2 Input::pointerPosition() { return Shown().pointer; }
std::optional<Vector2> Input::HearPress() {
    Fingers& side = Shown();
    if (!side.button.held || side.press == Fingers::Heard) return {};
    side.press = Fingers::HeardNow;
    return side.pressed;
}
const List<Touch>& Input::touches() { return Shown().touches; }
const List<Touch>& Input::touches(Side side) { return (side == Side::App ? now.app : now.guest).touches; }
bool Input::multiTouch() { return now.multiTouch; }
void Input::multiTouch(bool on) { now.multiTouch = on; }

static bool Known(Key k) { return unsigned(k) < unsigned(Key::Count); }  // scripts may name any number
bool Input::KeyDown(Key k) { return Known(k) && now.keys[int(k)].Down(); }
bool Input::KeyHeld(Key k) { return Known(k) && now.keys[int(k)].held; }
bool Input::KeyUp(Key k) { return Known(k) && now.keys[int(k)].Up(); }
bool Input::AnyKeyDown() {
    auto down = [](const Switch& s) { return s.Down(); };
    return down(Shown().button) || std::ranges::any_of(now.buttons, down) || std::ranges::any_of(now.keys, down);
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
    if (name == "Mouse X") return Shown().moved.x * AxisPerPixel;
    if (name == "Mouse Y") return Shown().moved.y * AxisPerPixel;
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
    now.mouse = position;
    if (mouseIsFinger) FeedTouch(MouseFinger, TouchPhase::Moved, position);
}
void Input::FeedButton(int button, bool down) {
    auto phase = down ? TouchPhase::Began : TouchPhase::Ended;
    if (button < 0 || button > 2) return;
    if (button || !mouseIsFinger) {
        now.queue.push_back({Fed::Button, button, phase});
        return;
    }
    FeedTouch(MouseFinger, phase, now.mouse);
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
