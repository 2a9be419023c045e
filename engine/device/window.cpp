#include "engine/device/window.h"
#include "engine/core/engine.h"
#include "engine/draw/screen.h"
#include <SDL.h>

namespace engine {

static SDL_Window* window;
static SDL_GLContext context;

bool OpenWindow(const std::string& title) {
    SDL_SetMainReady();
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"), SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO)) return LogError(std::string("no window: ") + SDL_GetError()), false;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3), SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_Rect desk{0, 0, Screen::width, Screen::height};
    SDL_GetDisplayUsableBounds(0, &desk);
    float scale = std::min({1.f, float(desk.w) * 0.9f / float(Screen::width), float(desk.h) * 0.9f / float(Screen::height)});
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(float(Screen::width) * scale), int(float(Screen::height) * scale),
                              SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (window) context = SDL_GL_CreateContext(window);
    if (!context) {
        LogError(std::string("no window: ") + SDL_GetError());
        CloseWindow();
        return false;
    }
    SDL_GL_SetSwapInterval(0);                                     // the engine paces the frames
    SDL_StartTextInput();
    return true;
}

void CloseWindow() {
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
    context = nullptr, window = nullptr;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

static Rect Fit(float w, float h) {
    float scale = std::min(w / float(Screen::width), h / float(Screen::height));
    float width = float(Screen::width) * scale, height = float(Screen::height) * scale;
    return {std::floor((w - width) / 2), std::floor((h - height) / 2), width, height};
}

Rect WindowPlace() {
    int w = 0, h = 0;
    SDL_GL_GetDrawableSize(window, &w, &h);
    return Fit(float(w), float(h));
}

void PresentWindow() { SDL_GL_SwapWindow(window); }

}
