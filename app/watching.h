#pragma once
#include "engine/core/engine.h"
#include "engine/draw/assets/font.h"
#include "engine/draw/assets/image-file.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "minigames/host/Finger.h"

// The player's means of seeing a run without a window.
namespace watching {
using namespace engine;

// Prints a line for each watched object whose place or values have changed since its last line.
class Watch {
public:
    std::vector<std::string> names;  // as in touch files
    double every = 1;

    void Look(double time) {
        if (time < next_ - 1e-3) return;
        next_ = time + every;
        for (auto& name : names) {
            auto objects = tq::ObjectsCalled(name);
            if (auto count = Changed({0, name}, "count", std::to_string(objects.count())); !count.empty() && objects.count() != 1)
                std::printf("%.2f s %s:%s\n", time, name.c_str(), count.c_str());
            for (int i = 0; i < objects.count(); ++i)
                if (auto news = News(objects[i]); !news.empty())
                    std::printf("%.2f s %s%s:%s\n", time, name.c_str(), objects.count() > 1 ? Format("#{}", i + 1).c_str() : "",
                                news.c_str());
        }
    }

private:
    using Owner = std::pair<int, std::string>;

    std::string Changed(const Owner& owner, const std::string& what, const std::string& value) {
        return std::exchange(told_[{owner, what}], value) == value ? "" : " " + what + "=" + value;
    }
    static std::string Told(const Type& type, void* field) {  // an enumeration by its name
        const Value value(type, field);
        const char* name = type.kind == Kind::Enum ? type.cls->Ready().NameOf(int64_t(value.number())) : nullptr;
        return name ? name : value.text();
    }
    std::string News(Ref<Transform> t) {
        const Vector3 at = t->position();
        std::string news = Changed({t.id(), ""}, "at", Format("({:.2f} {:.2f} {:.2f})", at.x, at.y, at.z));
        if (auto seen = tq::PlaceOnScreen(t)) news += Changed({t.id(), ""}, "screen", Format("({:.3f} {:.3f})", seen->x, seen->y));
        if (const Vector3 turn = t->rotation().eulerAngles(); turn != Vector3() || told_.contains({{t.id(), ""}, "turn"}))
            news += Changed({t.id(), ""}, "turn", Format("({:.0f} {:.0f} {:.0f})", turn.x, turn.y, turn.z));
        for (auto& c : t->object->components())
            for (auto* k = const_cast<Class*>(&c->type()); k && !std::string_view(k->name).starts_with("engine."); k = k->base)
                for (auto& f : k->Ready().fields)
                    if (void* v = f.Address(c.get()); v && f.type->kind <= Kind::Text)
                        news += Changed({c.id(), ""}, f.name, Told(*f.type, v));
        return news;
    }

    std::map<std::pair<Owner, std::string>, std::string> told_;
    double next_ = 0;
};

// The screen so many pixels wide: drawn at twice that and halved, so that small letters stay readable. None: no graphics here.
inline Ref<Texture> SmallPicture(int width) {
    auto large = TakePicture(2.f * float(width) / float(Screen::width), false);
    if (!large) return {};
    auto small = Texture::Create(large->width() / 2, large->height() / 2);
    auto mean = [](uint32_t a, uint32_t b) { return (a & b) + ((a ^ b) >> 1 & 0x7f7f7f7f); };  // of each byte
    for (int y = 0; y < small->height(); ++y)
        for (int x = 0; x < small->width(); ++x) {
            auto *lower = &large->pixels[2 * (y * large->width() + x)], *upper = lower + large->width();
            small->pixels[y * small->width() + x] = mean(mean(lower[0], lower[1]), mean(upper[0], upper[1]));
        }
    return small;
}

// A game's picture in the menu: the band of the screen around that height, from 0 to 1.
inline void SaveCover(const std::string& path, double middle) {
    constexpr int Width = 450, Height = 360, Quality = 75;
    auto screen = SmallPicture(Width);
    if (!screen) return;
    auto cover = Texture::Create(screen->width(), std::min(Height, screen->height()));
    const int bottom = Clamp(int(middle * screen->height()) - Height / 2, 0, screen->height() - cover->height());
    std::copy_n(&screen->pixels[bottom * screen->width()], cover->pixels.size(), cover->pixels.begin());
    if (SaveImage(*cover, path, Quality)) LogInfo("the cover is " + path);
}

// A dozen stills of a run on one sheet, each with its time and with dots where fingers were since the one before. Only stills
// are drawn: a run that lasts longer than expected takes them more seldom, and drops those that lie closest.
class Film {
public:
    explicit Film(double expectedSeconds) : step_(std::max(expectedSeconds / Stills, 0.25)) {}

    void Look(double time) {
        for (auto& touch : Input::touches()) touched_.push_back(touch.position / float(Screen::width) * Width);
        if (time >= (stills_.empty() ? First : stills_.back().time + std::max(step_, time / Stills))) Take(time);
    }
    void Save(const std::string& path, double time) {
        if (stills_.empty() || time > stills_.back().time) Take(time);
        if (!stills_[0].picture) return;
        const int w = stills_[0].picture->width(), h = stills_[0].picture->height(), count = int(stills_.size());
        const int rows = (count + Columns - 1) / Columns;
        auto sheet = Texture::Create(std::min(count, Columns) * (w + Gap) - Gap, rows * (h + Caption));
        std::ranges::fill(sheet->pixels, 0xff000000);
        for (int i = 0; i < count; ++i) {
            const int left = i % Columns * (w + Gap), bottom = (rows - 1 - i / Columns) * (h + Caption);
            for (int y = 0; y < h; ++y)
                std::copy_n(&stills_[i].picture->pixels[y * w], w, &sheet->pixels[(bottom + y) * sheet->width() + left]);
            Write(*sheet, Format("{:.1f} s", stills_[i].time), {float(left + Gap), float(bottom + h + Gap)});
        }
        SaveImage(*sheet, path);
    }

private:
    static constexpr int Stills = 12, Columns = 6, Width = 256, Gap = 4, Caption = 24;
    static constexpr double First = 0.2;  // a level has placed its camera by then
    struct Still {
        double time;
        Ref<Texture> picture;
    };

    void Take(double time) {
        stills_.push_back({time, SmallPicture(Width)});
        for (auto& place : std::exchange(touched_, {}))
            if (auto& picture = stills_.back().picture) Dot(*picture, place);
        if (stills_.size() <= Stills) return;
        auto gapWithout = [](auto still) { return still[1].time - still[-1].time; };
        auto closest = stills_.begin() + 1;
        for (auto still = closest; still + 1 != stills_.end(); ++still)
            if (gapWithout(still) < gapWithout(closest)) closest = still;
        stills_.erase(closest);
    }
    static void Dot(Texture& on, Vector2 at) {
        for (int y = -2; y <= 2; ++y)
            for (int x = -2; x <= 2; ++x)
                if (x * x + y * y <= 5) on.SetPixel(int(at.x) + x, int(at.y) + y, Color(1, 0, 1));
    }
    static void Write(Texture& on, const std::string& text, Vector2 pen) {
        for (auto font = Font::Default(); char letter : text) {
            const Glyph g = font->Paint(char32_t(letter), Caption - Gap, FontStyle::Bold);
            const auto letters = font->texture();
            for (float y = 0.5f; y < g.box.height; ++y)
                for (float x = 0.5f; x < g.box.width; ++x) {
                    const float u = g.uv.x + x / g.box.width * g.uv.width, v = g.uv.y + y / g.box.height * g.uv.height;
                    const float ink = letters->GetPixel(int(u * float(letters->width())), int(v * float(letters->height()))).a;
                    if (ink > 0) on.SetPixel(int(pen.x + g.box.x + x), int(pen.y + g.box.y + y), Color(ink, ink, ink));
                }
            pen.x += g.advance;
        }
    }

    const double step_;
    std::vector<Still> stills_;
    std::vector<Vector2> touched_;  // in a still's pixels
};

}
