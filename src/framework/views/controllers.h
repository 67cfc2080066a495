#pragma once

#include <functional>

#include "framework/views/pools.h"

/// Views show models; controllers hand out views for models and take them back.
namespace game {

class IModel : public engine::Object {
public:
    virtual std::string Id() const = 0;
    virtual void SetId(const std::string& id) = 0;
};

struct IModelRelated {
    virtual ~IModelRelated() = default;
    virtual IModel* BaseModel() const = 0;
    virtual void SetBaseModel(IModel* model) = 0;
};
struct IObjectRelated {
    virtual ~IObjectRelated() = default;
    virtual engine::SceneObject& ViewObject() = 0;
};

/// Any view. Giving it a model of the wrong class throws a bad_cast and changes nothing.
struct IUpdatableView : IObjectRelated, IModelRelated {
    virtual void UpdateView(IModel* model) = 0;
    /// Forgets the model.
    virtual void Clean() = 0;
};

namespace detail {
/// None stays none.
template <class T, class Base>
T* Cast(Base* base) {
    return base ? &dynamic_cast<T&>(*base) : nullptr;
}
} // namespace detail

template <std::derived_from<IModel> M>
class View : public engine::Component, public IUpdatableView {
public:
    M* Model() const { return _model.Get(); }
    IModel* BaseModel() const override { return Model(); }
    void SetBaseModel(IModel* model) override { _model = detail::Cast<M>(model); }
    engine::SceneObject& ViewObject() override { return Host(); }
    void UpdateView(IModel* model) override {
        M* shown = detail::Cast<M>(model);
        Host().SetActive(true);
        _model = shown;
        Show(shown);
    }
    void Clean() override { _model = nullptr; }

    /// Its object goes.
    engine::Event<View&> destroyed;
    void OnDestroy() override { destroyed.Raise(*this); }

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

/// Shows models of one class in views of one class, V, which is a View<M>.
template <class V, class M>
class Controller : public engine::Component, public IController {
public:
    using Criteria = std::function<bool(const M&)>;

    virtual void Initialize() = 0;
    virtual void Dispose() = 0;

    V* Show(IModel* model) override {
        M* shown = detail::Cast<M>(model);
        V& view = ProvideView();
        view.UpdateView(shown);
        return &view;
    }
    /// Puts the view into that parent's middle, upright and in its own size.
    V* Show(IModel* model, engine::SceneObject& parent) {
        V* view = Show(model);
        engine::SceneObject& object = view->Host();
        object.SetParent(parent);
        object.SetPosition({0, 0, 0});
        object.SetWorldRotation({1, 0, 0, 0});
        object.SetScale({1, 1, 1});
        return view;
    }
    /// The first view in use whose model fits; null if there is none.
    virtual V* Find(const Criteria& criteria) = 0;

protected:
    virtual V& ProvideView() = 0;

    // For controllers that want to know when a view of theirs is destroyed.

    void RegisterView(V& view) { view.destroyed.Add(engine::On<&Controller::OnViewDestroyed>(*this)); }
    void UnregisterView(V& view) { view.destroyed.Remove(engine::On<&Controller::OnViewDestroyed>(*this)); }
    virtual void OnViewDestroyed(View<M>& view) { UnregisterView(dynamic_cast<V&>(view)); }
};

/// Has one view, which it keeps and parks while there is nothing to show.
template <class V, class M>
class MonoController : public Controller<V, M> {
public:
    engine::TemplateName ViewPrefab;
    engine::Ref<engine::SceneObject> ViewParent;
    engine::Ref<V> InitialView; ///< may stand in the scene already

    void List(engine::Fields& f) override {
        f("ViewPrefab", ViewPrefab)("ViewParent", ViewParent)("InitialView", InitialView);
        f("pooledPosition", _pooledPosition);
    }
    void Initialize() override {
        if (InitialView) _view = InitialView;
    }
    void Dispose() override {
        if (_view) _view->Host().Destroy();
    }
    /// Null before there was anything to show.
    V* View() const { return _view.Get(); }
    /// Whatever it shows.
    V* Find(const typename Controller<V, M>::Criteria&) override { return View(); }

    /// Parks the view below the controller, so that it outlives whatever it was shown in. The next Show leaves the
    /// view there, unless a parent is given.
    bool FreeView(IUpdatableView* view) override {
        if (!view) return true;
        view->Clean();
        engine::SceneObject& object = view->ViewObject();
        object.SetParent(this->Host());
        object.SetActive(false);
        object.SetWorldPosition(_pooledPosition);
        return true;
    }
    bool FreeView(IModel* model) override { return _view && _view->Model() == model && FreeView(); }
    bool FreeView() { return FreeView(_view.Get()); }

protected:
    V& ProvideView() override {
        if (!_view) {
            _view = ViewPrefab.CreateInactive<V>(*ViewParent);
            _view->Host().SetWorldPosition(_pooledPosition);
        }
        return *_view;
    }

private:
    engine::Ref<V> _view;
    glm::vec3 _pooledPosition{0};
};

namespace detail {
/// The view in a pool, used or not, that shows this model.
IUpdatableView* FindView(const ObjectPool& pool, const IModel& model);
/// The first object in use for which this is true; null if there is none.
template <class Condition>
engine::SceneObject* FindUsed(const ObjectPool& pool, Condition&& condition) {
    for (const auto& element : pool.pooledElements)
        if (element.isUsed && element.sceneObject && condition(*element.sceneObject)) return element.sceneObject.Get();
    return nullptr;
}
/// The first view of this class in use whose model fits.
template <class V, class Condition>
V* FindUsedView(const ObjectPool& pool, Condition&& condition) {
    V* view = nullptr;
    const bool isFound = FindUsed(pool, [&](const engine::SceneObject& object) {
        view = object.Get<V>();
        return view && view->Model() && condition(*view->Model());
    });
    return isFound ? view : nullptr;
}
} // namespace detail

/// Has a pool of views of one class. Begins by itself at first use.
template <class V, class M>
class PooledController : public Controller<V, M> {
public:
    engine::Ref<ObjectPool> Pool; ///< the one beside it, if no other is set

    void Initialize() override {
        if (std::exchange(_initialized, true)) return;
        if (!Pool) Pool = this->Host().template Get<ObjectPool>();
        Pool->Initialize();
    }
    /// The pool and its objects stay.
    void Dispose() override { _initialized = false; }

    bool FreeView(IUpdatableView* view) override {
        if (!view) return true;
        Initialize();
        V& freed = dynamic_cast<V&>(*view);
        freed.Clean();
        return Pool->Free(freed.Host());
    }
    bool FreeView(IModel* model) override {
        if (!model) return true;
        Initialize();
        IUpdatableView* view = detail::FindView(*Pool, *model);
        return view && FreeView(view);
    }
    /// The views keep their models.
    void FreeAll() {
        Initialize();
        Pool->FreeAll();
    }
    V* Find(const typename Controller<V, M>::Criteria& criteria) override {
        Initialize();
        return detail::FindUsedView<V>(*Pool, criteria);
    }

protected:
    V& ProvideView() override {
        Initialize();
        return Pool->ProvideWith<V>();
    }
    void OnViewDestroyed(View<M>& view) override {
        Controller<V, M>::OnViewDestroyed(view);
        Pool->Unregister(view.Host());
    }

private:
    bool _initialized = false;
};

/// Has a pool of views of any kind, the ObjectPool beside it. Begins by itself at first use.
class GenericPooledController : public engine::Component, public IController {
public:
    engine::Ref<ObjectPool> Pool;

    virtual void Initialize();
    virtual void Dispose();

    IUpdatableView* Show(IModel* model) override;
    bool FreeView(IUpdatableView* view) override;
    bool FreeView(IModel* model) override;
    void FreeAll();
    /// The first object in use for which this is true; null if there is none.
    template <std::predicate<engine::SceneObject&> Condition>
    engine::SceneObject* Find(Condition condition) const {
        return Pool ? detail::FindUsed(*Pool, condition) : nullptr;
    }
    /// The first view of this class in use whose model fits.
    template <class V, class Condition>
    V* Find(Condition condition) const {
        return Pool ? detail::FindUsedView<V>(*Pool, condition) : nullptr;
    }

private:
    bool _initialized = false;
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
    template <class ViewOrModel>
    bool FreeView(std::string_view type, ViewOrModel* shown) {
        GenericPooledController* pool = FindPool(type);
        return pool && pool->FreeView(shown);
    }
    /// Asks each pool in turn.
    bool FreeView(IUpdatableView* view);
    bool FreeView(IModel* model);
    void FreeAll();

private:
    bool _initialized = false;
};

} // namespace game
