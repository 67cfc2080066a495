#pragma once

#include <typeinfo>

#include "kernel/views/pools.h"

/// Views show models; controllers hand out views for models and take them back.
namespace game {

class IModel : public engine::Object {
public:
    virtual std::string Id() const = 0;
    virtual void SetId(const std::string& id) = 0;
};

/// Any view. Giving it a model of the wrong class throws a bad_cast and changes nothing.
class IUpdatableView {
public:
    virtual ~IUpdatableView() = default;
    virtual engine::SceneObject& ViewObject() = 0;
    virtual IModel* BaseModel() const = 0;
    virtual void UpdateView(IModel* model) = 0;
    /// Forgets the model.
    virtual void Clean() = 0;
};

namespace detail {
/// None stays none.
template <class T, class Base>
T* CastModel(Base* base) {
    return base ? &dynamic_cast<T&>(*base) : nullptr;
}
} // namespace detail

template <std::derived_from<IModel> M>
class View : public engine::Component, public IUpdatableView {
public:
    M* Model() const { return _model.Get(); }
    IModel* BaseModel() const override { return Model(); }
    engine::SceneObject& ViewObject() override { return Host(); }
    void UpdateView(IModel* model) override {
        M* shown = detail::CastModel<M>(model);
        Host().SetActive(true);
        _model = shown;
        Show(shown);
    }
    void Clean() override { _model = nullptr; }

protected:
    /// Draws the model.
    virtual void Show(M* model) = 0;

private:
    engine::Ref<M> _model;
};

class IController {
public:
    virtual ~IController() = default;
    virtual IUpdatableView* Show(IModel* model) = 0;
    /// True if the view was taken back. Nothing to free counts as freed.
    virtual bool FreeView(IUpdatableView* view) = 0;
    virtual bool FreeView(IModel* model) = 0;
};

/// Has one view, a View<M>, which it keeps and parks while there is nothing to show.
template <class V, class M>
class MonoController : public engine::Component, public IController {
public:
    engine::TemplateName ViewPrefab;
    engine::Ref<engine::SceneObject> ViewParent;
    engine::Ref<V> InitialView; ///< may stand in the scene already

    void List(engine::Fields& f) override {
        f("ViewPrefab", ViewPrefab)("ViewParent", ViewParent)("InitialView", InitialView);
        f("pooledPosition", _pooledPosition);
    }
    virtual void Initialize() {
        if (InitialView) _view = InitialView;
    }
    virtual void Dispose() {
        if (_view) _view->Host().Destroy();
    }
    /// Null before there was anything to show.
    V* CurrentView() const { return _view.Get(); }

    V* Show(IModel* model) override {
        if (!_view) {
            _view = ViewPrefab.CreateInactive<V>(*ViewParent);
            _view->Host().SetWorldPosition(_pooledPosition);
        }
        _view->UpdateView(model);
        return _view.Get();
    }
    /// Puts the view into that parent's middle, upright and in its own size.
    V* Show(IModel* model, engine::SceneObject& parent) {
        engine::SceneObject& object = Show(model)->Host();
        object.SetParent(parent);
        object.SetPosition({0, 0, 0});
        object.SetWorldRotation({1, 0, 0, 0});
        object.SetScale({1, 1, 1});
        return _view.Get();
    }
    /// Parks the view below the controller, so that it outlives whatever it was shown in.
    bool FreeView(IUpdatableView* view) override {
        view->Clean();
        engine::SceneObject& object = view->ViewObject();
        object.SetParent(Host());
        object.SetActive(false);
        object.SetWorldPosition(_pooledPosition);
        return true;
    }
    bool FreeView(IModel* model) override { return _view && _view->Model() == model && FreeView(_view.Get()); }

private:
    engine::Ref<V> _view;
    glm::vec3 _pooledPosition{0};
};

/// Has a pool of views of any kind, the ObjectPool beside it. Begins by itself at first use.
class GenericPooledController : public engine::Component, public IController {
public:
    void Initialize();
    void Dispose();

    IUpdatableView* Show(IModel* model) override;
    bool FreeView(IUpdatableView* view) override;
    bool FreeView(IModel* model) override;
    void FreeAll();
    /// The first object in use for which this is true; null if there is none.
    template <std::predicate<engine::SceneObject&> Condition>
    engine::SceneObject* Find(Condition condition) const {
        for (const auto& element : _pool->pooledElements)
            if (element.isUsed && element.sceneObject && condition(*element.sceneObject))
                return element.sceneObject.Get();
        return nullptr;
    }

protected:
    engine::Ref<ObjectPool> _pool;

private:
    bool _initialized = false;
};

/// The same for views of one class.
template <class V, class M>
class PooledController : public GenericPooledController {
public:
    /// The views keep their models.
    void FreeAll() {
        Initialize();
        _pool->FreeAll();
    }
    V* Show(IModel* model) override { return &dynamic_cast<V&>(*GenericPooledController::Show(model)); }
    /// The first view in use whose model fits.
    template <std::predicate<const M&> Condition>
    V* Find(Condition condition) const {
        const engine::SceneObject* found = GenericPooledController::Find([&](engine::SceneObject& object) {
            const V* view = object.Get<V>();
            return view && view->Model() && condition(*view->Model());
        });
        return found ? found->Get<V>() : nullptr;
    }
};

/// Chooses among pools by the name of a type.
class PooledByTypeController final : public engine::Component, public engine::Initializable, public engine::Disposable {
public:
    struct PoolByTypeNode {
        std::string Type;
        engine::Ref<GenericPooledController> Pool;
        void List(engine::Fields& f) { f("Type", Type)("Pool", Pool); }
    };
    std::vector<PoolByTypeNode> Pools;

    void List(engine::Fields& f) override { f("Pools", Pools); }
    void Initialize() override;
    void Dispose() override;

    /// Null, with a warning, for a type that no pool has.
    GenericPooledController* FindPool(std::string_view type) const;
    IUpdatableView* Show(std::string_view type, IModel* model);
    /// Asks each pool in turn.
    bool FreeView(IUpdatableView* view);
    bool FreeView(IModel* model);
    void FreeAll();

private:
    bool _initialized = false;
};

} // namespace game
