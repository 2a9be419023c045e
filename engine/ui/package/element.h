#pragma once
#include "engine/animation/clip.h"
#include "engine/ui/controls/controls.h"

// The second toolkit: screens that come in packages (packages.h), on a stage of their own (stage.h). Its elements are thin views of
// ordinary UI objects, which are there too. Places count from the upper left corner, y down; "global" ones are screen pixels.
namespace engine::package {

class Panel;

// Anything on such a screen. What a package's template holds is an element as soon as it is asked for: a `Text` is a TextField,
// an `Image` a Picture, anything else a Panel, unless the template names a class.
class Element : public Component {
public:
    static Ref<Element> Of(const Ref<Transform>& place);  // none for none

    Vector2 position() const;  // of its pivot, from the parent's upper left corner
    void position(Vector2 v);
    Vector2 size() const;
    void size(Vector2 v);
    Vector2 pivot() const;  // 0 left and top, 1 right and bottom
    void pivot(Vector2 v);
    Vector2 scale() const { return {transform->localScale().x, transform->localScale().y}; }
    void scale(Vector2 v) { transform->localScale({v.x, v.y, 1}); }
    float alpha() const;
    void alpha(float v);
    bool visible() const { return object->activeSelf(); }
    void visible(bool v) { object->SetActive(v); }

    Ref<Panel> parent() const;
    Vector2 GlobalToLocal(Vector2 point) const;
    virtual void Dispose() { DestroyNow(object); }
    virtual void ConstructFromXML() {}  // a package has just made it, with all that is in it

protected:
    Ref<RectTransform> rect() const { return As<RectTransform>(transform); }
};

// Shows some of its panel's parts on some of its pages.
class Controller : public Component {
public:
    struct Part {
        Ref<SceneObject> what;
        List<int> pages;
    };
    std::string id;  // its name
    List<Part> parts;

    int selectedIndex() const { return page_; }
    void selectedIndex(int page);
    void Awake() override { selectedIndex(page_); }

private:
    int page_ = 0;
};

// A motion of its panel that code starts by name.
class Transition : public Component {
public:
    std::string id;
    Ref<AnimationClip> clip;

    void Play();  // from the start; its panel has to be visible
};

// An element with others in it.
class Panel : public Element {
public:
    int childCount() const { return transform->childCount(); }
    Ref<Element> child(int i) const { return Of(transform->child(i)); }
    Ref<Element> GetChild(const std::string& name) const;  // only its own; none when there is none
    List<Ref<Element>> children() const;
    Ref<Controller> GetController(const std::string& id) const;
    List<Ref<Controller>> controllers() const { return GetComponents<Controller>(); }
    Ref<Transition> GetTransition(const std::string& id) const;
    List<Ref<Transition>> transitions() const { return GetComponents<Transition>(); }
};

// A panel with a filled image that shows how much there is.
class ProgressBar : public Panel {
public:
    Ref<Image> bar;

    float value() const { return value_; }
    void value(float v);
    float max() const { return max_; }
    void max(float v);

private:
    void Show();
    float value_ = 100, max_ = 100;
};

class TextField : public Panel {  // an icon may stand in it
public:
    std::string font;  // the family, by which packages name it; "" for the default one

    const std::string& text() const { return label()->text(); }
    void text(const std::string& v) { label()->text(v); }
    void ConstructFromXML() override;

private:
    Ref<Text> label() const { return GetComponent<Text>(); }
};
using RichTextField = TextField;  // every text may hold markup

class Picture : public Panel {  // a button's face holds its label
public:
    std::string url;  // "ui://Package/picture"; "" leaves the image as the template has it

    float fillAmount() const { return image()->fillAmount(); }
    void fillAmount(float v) { image()->fillAmount(v); }
    void ConstructFromXML() override;

private:
    Ref<Image> image() const { return GetComponent<Image>(); }
};

// A part of a texture that several loaders may show.
class UiTexture : public Object {
public:
    Ref<Sprite> sprite;
    int refCount = 0;

    static Ref<UiTexture> Create(const Ref<Texture>& texture, Rect part);
    void Dispose() { DestroyNow(Ref(this)); }  // the texture itself stays
};

// Shows what an address names: a package's picture, or what a derived class finds elsewhere.
class Loader : public Element {
public:
    const std::string& url() const { return url_; }
    void url(const std::string& v);
    Ref<UiTexture> texture() const { return texture_; }

    virtual void LoadFromPackage(const std::string& itemUrl);
    virtual void LoadExternal() { onExternalLoadFailed(); }
    virtual void FreeExternal(const Ref<UiTexture>&) {}
    void OnDestroy() override { Clear(); }

protected:
    void onExternalLoadSuccess(const Ref<UiTexture>& texture);
    void onExternalLoadFailed() { Show({}); }

private:
    void Clear();
    void Show(const Ref<Sprite>& sprite);
    std::string url_;
    Ref<UiTexture> texture_;  // from outside the packages
};

// Shows an object of the scene on the screen. The stage's camera sees it where no image lies in front.
class SceneObjectWrapper : public Component {
public:
    bool supportStencil = false;  // stored

    static Ref<SceneObjectWrapper> Create();
    Ref<SceneObject> target() const { return target_; }
    void target(const Ref<SceneObject>& v);  // the one before is let go, not destroyed

private:
    Ref<SceneObject> target_;
};

// A place for a native object, in its upper left corner.
class Graph : public Element {
public:
    void SetNativeObject(const Ref<SceneObjectWrapper>& wrapper);
};

// Tells how a finger moves on its panel, which needs a graphic that catches it.
class SwipeGesture : public Component {
public:
    Event<Vector2> onMove;  // since the last time, in pixels, y down

    void OnDrag(PointerEvent& event) override;
};

}
