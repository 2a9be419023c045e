#include "minigames/host/GameMenu.h"
#include "engine/draw/screen.h"
#include "engine/ui/layout.h"

namespace tq {

GameMenu::GameMenu(const std::map<std::string, std::vector<int>>& levels) : levels_(levels) { ShowGames(); }

static Ref<RectTransform> Stretched(const Ref<SceneObject>& o, float above = 0) {  // over its parent, but for a strip at the top
    auto r = o->NeedComponent<RectTransform>();
    r->anchorMin({0, 0}), r->anchorMax({1, 1}), r->sizeDelta({0, -above}), r->anchoredPosition({0, -above / 2});
    return r;
}
static Ref<Text> Label(const std::string& text, float size, const Ref<Transform>& parent) {
    auto label = CreateObject("Label", parent)->AddComponent<Text>();
    label->text(text), label->fontSize(size), label->alignment(TextAnchor::MiddleCenter);
    label->raycastTarget = false;
    return label;
}

void GameMenu::Show(const std::string& title, const List<std::pair<std::string, std::function<void()>>>& buttons) {
    Destroy(canvas_);
    canvas_ = CreateObject("Menu");
    canvas_->AddComponent<Canvas>()->sortingOrder = 100;
    canvas_->AddComponent<UiRaycaster>();
    canvas_->AddComponent<CanvasScaler>()->referenceResolution({1080, 1920});
    constexpr float Head = 180, Height = 130, Gap = 20;
    auto back = CreateObject("Background", canvas_->transform)->AddComponent<Image>();
    back->color({0.09f, 0.13f, 0.17f});
    Stretched(back->object);
    auto head = Label(title, 60, canvas_->transform)->rectTransform();
    head->anchorMin({0, 1}), head->anchorMax({1, 1}), head->sizeDelta({0, Head}), head->anchoredPosition({0, -Head / 2});

    auto view = CreateObject("View", canvas_->transform);
    Stretched(view, Head);
    view->AddComponent<Image>()->color(Color::clear);          // the finger may also drag between the buttons
    view->AddComponent<RectMask>();
    auto content = CreateObject("Content", view->transform)->AddComponent<RectTransform>();
    content->anchorMin({0, 1}), content->anchorMax({1, 1}), content->pivot({0.5f, 1});
    content->sizeDelta({0, Gap + float(buttons.size()) * (Height + Gap)}), content->anchoredPosition({});
    auto scroll = view->AddComponent<ScrollRect>();
    scroll->content = content, scroll->horizontal = false;

    float y = -Gap - Height / 2;
    for (auto& [name, chosen] : buttons) {
        auto face = CreateObject(name, content)->AddComponent<Image>();
        auto r = face->rectTransform();
        r->anchorMin({0, 1}), r->anchorMax({1, 1}), r->sizeDelta({-120, Height}), r->anchoredPosition({0, y});
        face->color({0.23f, 0.43f, 0.65f});
        face->object->AddComponent<Button>()->onClick.Add(chosen);
        Stretched(Label(name, 48, r)->object);
        y -= Height + Gap;
    }
}

void GameMenu::ShowGames() {
    List<std::pair<std::string, std::function<void()>>> buttons;
    for (auto& [name, levels] : levels_)
        if (!levels.empty()) buttons.push_back({name, [this, name = name] { ShowLevels(name); }});
    buttons.push_back({Gallery, [this] { game_ = Gallery; }});
    Show("Mini-games", buttons);
}
void GameMenu::ShowLevels(const std::string& game) {
    List<std::pair<std::string, std::function<void()>>> buttons;
    for (int level : levels_[game]) buttons.push_back({"Level " + std::to_string(level), [this, game, level] { game_ = game, level_ = level; }});
    buttons.push_back({"Back", [this] { ShowGames(); }});
    Show(game, buttons);
}

}
