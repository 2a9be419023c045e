#include "engine/device/window.h"
#include "engine/core/internals.h"
#include "engine/data/preferences.h"
#include "engine/device/app.h"
#include "engine/device/sound.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include <SDL.h>

namespace engine {

static SDL_Window* window;
static SDL_GLContext context;

// Each picture waits for the display, and stays there as long as the others, if that shows 60, 120 … in a second. Without the focus none
// waits: the window may be hidden, and some desktops let it wait for ever then.
static void FollowDisplay() {
    SDL_DisplayMode mode{};
    SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &mode);
    const float beats = float(mode.refresh_rate) / 60, whole = std::round(beats);
    const bool focused = SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS, fits = focused && std::fabs(beats - whole) < 0.01f * whole;
    SDL_GL_SetSwapInterval(fits ? int(whole) : focused);
    Clock::the().patience = fits ? 0.995 : 1;
}

bool OpenWindow(const std::string& title) {
    SDL_SetMainReady();
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "wayland,x11");  // by way of X a scaled desktop would blur the picture
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");  // App::neverSleep forbids it
    if (SDL_InitSubSystem(SDL_INIT_VIDEO)) {
        LogError(std::string("no window: ") + SDL_GetError());
        return false;
    }
    // Without a display the library falls back on a window that nobody sees.
    if (std::string_view driver = SDL_GetCurrentVideoDriver();
        (driver == "offscreen" || driver == "dummy") && !std::getenv("SDL_VIDEODRIVER")) {
        CloseWindow();
        LogError("no window: there is no display");
        return false;
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    const int width = Screen::deviceWidth(), height = Screen::deviceHeight();
    SDL_Rect desk{0, 0, width, height};
    SDL_GetDisplayUsableBounds(0, &desk);
    float scale = std::min({1.f, float(desk.w) * 0.9f / float(width), float(desk.h) * 0.9f / float(height)});
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(float(width) * scale),
                              int(float(height) * scale), SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (window) context = SDL_GL_CreateContext(window);
    if (!context) {
        LogError(std::string("no window: ") + SDL_GetError());
        CloseWindow();
        return false;
    }
    // The X library ends the process with its display: in mid-frame, where nothing can be taken down.
    std::atexit([] {
        if (!window) return;
        Preferences::Flush();
        std::_Exit(EXIT_FAILURE);
    });
    FollowDisplay();
    SDL_StartTextInput();
    SDL_InitSubSystem(SDL_INIT_SENSOR);
    for (int i = 0; i < SDL_NumSensors(); ++i)
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_GYRO) SDL_SensorOpen(i);
    return true;
}

void CloseWindow() {
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
    context = nullptr;
    window = nullptr;
    SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_SENSOR);
}

static Rect Fit(float w, float h) {
    const auto [less, more] = std::minmax({w / float(Screen::width), h / float(Screen::height)});
    const float scale = more < 1.005f * less ? more : less;  // rather cut off a row of pixels than leave a black one
    const float width = float(Screen::width) * scale, height = float(Screen::height) * scale;
    return {std::trunc((w - width) / 2), std::trunc((h - height) / 2), width, height};
}

Rect WindowPlace() {
    int w = 0, h = 0;
    SDL_GL_GetDrawableSize(window, &w, &h);
    return Fit(float(w), float(h));
}

static int windowEvents;
int WindowEvents() { return windowEvents; }

void PresentWindow() {
    SDL_PumpEvents();  // ends the process if the X display has ended, and tells of a Wayland one: the swap would try for ever
    if (quitting() || SDL_HasEvent(SDL_QUIT)) return;
    SDL_GL_SwapWindow(window);
}

// From fractions of the window, counted from the top, to the phone's pixels.
static Vector2 ToScreen(float x, float y) {
    int w = 1, h = 1;
    SDL_GetWindowSize(window, &w, &h);
    Rect r = Fit(float(w), float(h));
    return {(x * float(w) - r.x) / r.width * float(Screen::width), ((1 - y) * float(h) - r.y) / r.height * float(Screen::height)};
}
static Vector2 MouseToScreen(int x, int y) {
    int w = 1, h = 1;
    SDL_GetWindowSize(window, &w, &h);
    return ToScreen((float(x) + 0.5f) / float(w), (float(y) + 0.5f) / float(h));  // its middle: the first row's edge is beyond the screen
}

static Key KeyOf(SDL_Scancode c) {
    static const std::map<SDL_Scancode, Key> others = {{SDL_SCANCODE_ESCAPE, Key::Escape},
                                                       {SDL_SCANCODE_AC_BACK, Key::Escape},
                                                       {SDL_SCANCODE_RETURN, Key::Return},
                                                       {SDL_SCANCODE_SPACE, Key::Space},
                                                       {SDL_SCANCODE_TAB, Key::Tab},
                                                       {SDL_SCANCODE_BACKSPACE, Key::Backspace},
                                                       {SDL_SCANCODE_DELETE, Key::Delete},
                                                       {SDL_SCANCODE_UP, Key::Up},
                                                       {SDL_SCANCODE_DOWN, Key::Down},
                                                       {SDL_SCANCODE_LEFT, Key::Left},
                                                       {SDL_SCANCODE_RIGHT, Key::Right},
                                                       {SDL_SCANCODE_HOME, Key::Home},
                                                       {SDL_SCANCODE_END, Key::End},
                                                       {SDL_SCANCODE_PAGEUP, Key::PageUp},
                                                       {SDL_SCANCODE_PAGEDOWN, Key::PageDown},
                                                       {SDL_SCANCODE_LSHIFT, Key::LeftShift},
                                                       {SDL_SCANCODE_RSHIFT, Key::RightShift},
                                                       {SDL_SCANCODE_LCTRL, Key::LeftControl},
                                                       {SDL_SCANCODE_RCTRL, Key::RightControl},
                                                       {SDL_SCANCODE_LALT, Key::LeftAlt},
                                                       {SDL_SCANCODE_RALT, Key::RightAlt},
                                                       {SDL_SCANCODE_0, Key::Alpha0},
                                                       {SDL_SCANCODE_PAUSE, Key::Break},
                                                       {SDL_SCANCODE_MENU, Key::Menu},
                                                       {SDL_SCANCODE_APPLICATION, Key::Menu}};
    auto Row = [&](SDL_Scancode first, SDL_Scancode last, Key key) {
        return c >= first && c <= last ? Key(int(key) + c - first) : Key::None;
    };
    for (Key k : {Row(SDL_SCANCODE_A, SDL_SCANCODE_Z, Key::A), Row(SDL_SCANCODE_1, SDL_SCANCODE_9, Key::Alpha1),
                  Row(SDL_SCANCODE_F1, SDL_SCANCODE_F12, Key::F1)})
        if (k != Key::None) return k;
    auto i = others.find(c);
    return i == others.end() ? Key::None : i->second;
}

static bool onScreen = true;
static const AtStage shownAgain(Stage::Started, [] { onScreen = true; });
static void OnScreen(bool shown) {
    if (std::exchange(onScreen, shown) != shown) {
        Audio::OffScreen(!shown);
        App::Pause(!shown);
    }
}

static void HearWindow(int event) {
    switch (event) {
    case SDL_WINDOWEVENT_FOCUS_LOST:
        FollowDisplay();
        if (Time::driven() > 0) break;  // a recorded finger plays on while its owner looks elsewhere
        Input::FeedFocusLost();
        App::Focus(false);
        break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        Audio::OpenDevice();  // its server may have started only now, or have ended meanwhile
        if (onScreen) App::Focus(true);
        [[fallthrough]];
    case SDL_WINDOWEVENT_DISPLAY_CHANGED: FollowDisplay(); break;
    case SDL_WINDOWEVENT_MINIMIZED: OnScreen(false); break;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED: OnScreen(true); break;
    }
}

// Only ours has a number. One that fails at once isn't tried for ever.
static void HearLostDevice(const SDL_AudioDeviceEvent& e) {
    static Uint32 last = 0;
    if (e.which && e.timestamp - std::exchange(last, e.timestamp) > 1000) Audio::OpenDevice();
}

static bool NextEvent(SDL_Event& e) {
    while (!onScreen && !quitting())  // off the screen the game stands still, but hears a signal
        if (SDL_WaitEventTimeout(&e, 200)) return true;
    return SDL_PollEvent(&e);
}

// What a keyboard still composes is typed as well, and rubbed out when it changes. On phones the library does so itself.
static void HearText(const std::string& text, bool composes) {
    static std::string composed;
    if (text != composed) Input::FeedText(std::string(SDL_utf8strlen(composed.c_str()), '\b') + text);
    composed = composes ? text : "";
}

static const AtStage events(Stage::Input, [] {
    SDL_Event e;
    while (window && NextEvent(e)) {
        switch (e.type) {
        case SDL_QUIT: App::Focus(false); return Quit();  // a Wayland display that has ended tells so without end
        case SDL_MOUSEMOTION: Input::FeedMouse(MouseToScreen(e.motion.x, e.motion.y)); break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            Input::FeedMouse(MouseToScreen(e.button.x, e.button.y));
            Input::FeedButton(e.button.button == SDL_BUTTON_LEFT    ? 0
                              : e.button.button == SDL_BUTTON_RIGHT ? 1
                                                                    : 2,
                              e.type == SDL_MOUSEBUTTONDOWN);
            break;
        case SDL_MOUSEWHEEL: Input::FeedWheel(e.wheel.preciseY); break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            Input::FeedTouch(e.tfinger.fingerId,
                             e.type == SDL_FINGERDOWN ? TouchPhase::Began
                             : e.type == SDL_FINGERUP ? TouchPhase::Ended
                                                      : TouchPhase::Moved,
                             ToScreen(e.tfinger.x, e.tfinger.y));
            break;
        case SDL_KEYDOWN:
            if (e.key.keysym.scancode == SDL_SCANCODE_BACKSPACE) Input::FeedText("\b");
            if (e.key.keysym.sym == SDLK_v && e.key.keysym.mod & KMOD_CTRL) Input::FeedText(Device::clipboard());
            [[fallthrough]];
        case SDL_KEYUP:
            if (Key k = KeyOf(e.key.keysym.scancode); k != Key::None && !e.key.repeat) Input::FeedKey(k, e.type == SDL_KEYDOWN);
            break;
        case SDL_TEXTEDITING: HearText(e.edit.text, true); break;
        case SDL_TEXTINPUT: HearText(e.text.text, false); break;
        case SDL_WINDOWEVENT:
            ++windowEvents;
            HearWindow(e.window.event);
            break;
        case SDL_SENSORUPDATE: Input::FeedRotation({e.sensor.data[0], e.sensor.data[1], e.sensor.data[2]}); break;
        case SDL_APP_LOWMEMORY: Guarded("onLowMemory", App::onLowMemory); break;
        case SDL_AUDIODEVICEREMOVED: HearLostDevice(e.adevice); break;
        }
    }
});

}
