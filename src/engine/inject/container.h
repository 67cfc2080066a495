#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/handler.h"

/// A class names what it needs as members and nothing else:
///
///     class MoneyService final : public Object, public IMoneyService {
///         Injected<IMoneyEventsListener> _listener;
///     };
///
/// An installer says what answers: `container.Bind<IMoneyService>().To<MoneyService>()`. Needs are resolved at first
/// use, so services may need each other in a circle; constructors only declare them. What needs them early does it in
/// OnMade.
namespace engine {

/// A service that the container calls once, after everything is bound and all that exists at once is made.
struct Initializable {
    virtual ~Initializable() = default;
    virtual void Initialize() = 0;
};
/// A service that the container calls in every frame, before the scene's components.
struct Tickable {
    virtual ~Tickable() = default;
    virtual void Tick() = 0;
};
/// A service that the container calls before it is destroyed.
struct Disposable {
    virtual ~Disposable() = default;
    virtual void Dispose() = 0;
};

/// A service that holds nothing but authored content. A check reads it, too.
struct Authored {};

/// Stands for a type without needing to know it whole.
template <class T>
inline constexpr char KeyOf = 0;

/// A text as a template argument.
template <size_t N>
struct FixedText {
    constexpr FixedText(const char (&text)[N]) { std::copy_n(text, N, chars); }
    constexpr operator std::string_view() const { return {chars, N - 1}; }
    char chars[N];
};

/// One of many, where they sign up instead of being listed: `Bind<MapMenuController, Each<MenuControllerBase>>()`, and
/// `container.All<MenuControllerBase>()` finds whoever did.
template <class T>
struct Each {};

/// Answers needs by what is bound in it. A need for a Container is answered with the nearest one.
class Container final : public Object {
public:
    /// What this one doesn't know, the outer one answers.
    explicit Container(Container* outer = nullptr);
    ~Container() override;

    template <class... Interfaces>
    class Binding;
    /// Begins a binding: one object answers all these types. With an id it answers only those who name that.
    template <class... Interfaces>
    Binding<Interfaces...> Bind(std::string_view id = {});

    /// Makes everything that exists at once, then calls every Initializable, both in the order of binding.
    void Start();
    /// Calls every Disposable, the last one bound first. The destructor does it if nobody did.
    void Dispose();

    /// What answers this type, made at first request; null if nothing does.
    template <class T>
    T* Find(std::string_view id = {}) {
        return static_cast<T*>(Resolve(&KeyOf<T>, id).object);
    }
    template <class T>
    T& Get(std::string_view id = {}) {
        return *static_cast<T*>(Demand(&KeyOf<T>, id, TypeName<T>()).object);
    }

    /// All who signed up as one of these, in the order of binding, those of the outer containers first.
    template <class T>
    std::vector<T*> All() {
        std::vector<T*> all;
        for (const Service& service : ResolveEach(&KeyOf<Each<T>>)) all.push_back(static_cast<T*>(service.object));
        return all;
    }

    /// Makes an object whose needs this container answers. It isn't bound; the caller owns it.
    template <class T, class... Args>
    Owned<T> Make(Args&&... args) {
        Scope scope(*this, TypeName<T>());
        Owned<T> made(new T(std::forward<Args>(args)...));
        TellMade(*made);
        return made;
    }
    /// For those who construct inside a Scope by themselves: calls the object's OnMade.
    static void TellMade(Object& object) { object.OnMade(); }

    /// While it stands, this container answers the needs of whatever is constructed; `who` names that in reports.
    class Scope {
    public:
        Scope(Container& container, std::string_view who = "something")
            : _before(std::exchange(making, &container)), _whoBefore(std::exchange(makingWho, who)) {}
        ~Scope() {
            making = _before;
            makingWho = _whoBefore;
        }
        Scope(const Scope&) = delete;

    private:
        Container* _before;
        std::string_view _whoBefore;
    };

    /// Every need that nothing answers, as "MoneyService needs IListener". To find them, one of each service is made
    /// and thrown away again; `others` may make whatever else is to be checked in this container.
    std::vector<std::string> Check(const std::function<void()>& others = {});
    /// Something that isn't bound but has needs, such as the actions of machines.
    static void AddProbe(std::string_view name, Owned<Object> (*make)());
    /// Makes one of each of these in a container and throws it away again.
    static void MakeProbes(Container& container);

    /// What answers a need, for as long as that lives.
    struct Service {
        void* object = nullptr;
        LifeRef life;
    };
    /// None if nothing answers.
    Service Resolve(const void* key, std::string_view id);
    Service Demand(const void* key, std::string_view id, std::string_view type);

private:
    friend class Need;
    struct Provider {
        std::string name;
        std::function<Service(Provider&)> make; // null for an object that somebody else owns
        std::function<Service()> find;          // null unless such an object is looked for when it is needed
        Service service;
        Owned<Object> owned;
        void* Living() const { return service.life.IsAlive() ? service.object : nullptr; }
        bool atOnce = false;
        bool isAuthored = false;
        void (*initialize)(void*) = nullptr;
        void (*tick)(void*) = nullptr;
        void (*dispose)(void*) = nullptr;
    };
    struct Answer {
        std::shared_ptr<Provider> provider;
        void* (*cast)(void*);
    };
    using Key = std::pair<const void*, std::string>;

    void Add(const void* key, std::string_view id, std::string_view type, Answer answer);
    /// How a T answers: as the Interface or, for Each<Interface>, as one of all that there are.
    template <class T, class Interface>
    struct Role {
        static void* Cast(void* object) { return static_cast<Interface*>(static_cast<T*>(object)); }
        static void Add(Container& container, std::string_view id, const std::shared_ptr<Provider>& provider) {
            container.Add(&KeyOf<Interface>, id, TypeName<Interface>(), {provider, &Cast});
        }
    };
    template <class T, class Interface>
    struct Role<T, Each<Interface>> {
        static void Add(Container& container, std::string_view, const std::shared_ptr<Provider>& provider) {
            container._groups[&KeyOf<Each<Interface>>].push_back({provider, &Role<T, Interface>::Cast});
        }
    };
    std::vector<Service> ResolveEach(const void* key);
    const Service& Provide(Provider& provider);
    void Note(const void* key, std::string_view id, std::string_view type);
    void Tick();

    static inline Container* making = nullptr;
    static inline std::string_view makingWho;

    Ref<Container> _outer;
    std::map<Key, Answer> _answers;
    std::map<const void*, std::vector<Answer>> _groups;
    std::vector<std::shared_ptr<Provider>> _providers; // in the order of binding
    std::vector<Provider*> _made;                      // in the order of making
    std::vector<std::string>* _checked = nullptr;
    bool _started = false;
    bool _disposed = false;
};

/// What members that name a need have in common.
class Need {
protected:
    struct What {
        const void* key;
        std::string_view id, type;
    };
    template <class T, FixedText Id>
    static constexpr What what{&KeyOf<T>, Id, TypeName<T>()};

    Need() = default;
    /// While Container::Check runs, it hears of this one.
    explicit Need(const What& what);
    /// Throws if nothing answers, or if what did is destroyed.
    void* Get(const What& what) const { return _service.life.IsAlive() ? _service.object : Demand(what); }
    /// Null if nothing answers.
    void* Find(const What& what) const { return _service.life.IsAlive() ? _service.object : Look(what); }

private:
    void* Demand(const What& what) const;
    void* Look(const What& what) const;

    Ref<Container> _home = Container::making;
    mutable Container::Service _service;
};

/// A service that the owner needs. Resolved at first use by the container that made the owner, and again once a
/// service that was found in a scene is gone with that scene. Using one that is destroyed throws, as with a Ref.
template <class T, FixedText Id = "">
class Injected : Need {
public:
    Injected() : Need(what<T, Id>) {}

    T& operator*() const { return *static_cast<T*>(Get(what<T, Id>)); }
    T* operator->() const { return static_cast<T*>(Get(what<T, Id>)); }
};

/// A service that may be absent.
template <class T, FixedText Id = "">
class MaybeInjected : Need {
public:
    T* Get() const { return static_cast<T*>(Find(what<T, Id>)); }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return Get(); }
};

template <class... Interfaces>
class Container::Binding {
public:
    Binding(Container& container, std::string_view id) : _container(container), _id(id) {}

    /// A new object of this class, made at first request and owned by the container. An Initializable, Tickable or
    /// Disposable exists at once.
    template <class T, class... Args>
    Binding& To(Args... args) {
        auto provider = Provide<T>();
        provider->make = [args...](Provider& made) {
            T* object = new T(args...);
            made.owned.reset(object);
            return Service{object, object};
        };
        return *this;
    }

    /// An object that exists; its owner keeps it alive for as long as the container.
    template <class T>
    Binding& To(T& existing) {
        const Object* life = &_container;
        if constexpr (std::is_base_of_v<Object, T>) life = &existing;
        Provide<T>()->service = {&existing, life};
        return *this;
    }

    /// An object that exists when it is needed, and is looked for then: `From(&InScene<Kernel>)`. Once it is destroyed,
    /// the next need looks again.
    template <class T>
    Binding& From(T* (*find)(Container&)) {
        Provide<T>()->find = [find, &container = _container] {
            T* found = find(container);
            return Service{found, found};
        };
        return *this;
    }

    /// Made by Start, not at first request.
    Binding& AtOnce() {
        _container._providers.back()->atOnce = true;
        return *this;
    }

private:
    template <class T>
    std::shared_ptr<Provider> Provide() {
        auto provider = std::make_shared<Provider>();
        provider->name = TypeName<T>();
        if constexpr (std::is_base_of_v<Initializable, T>)
            provider->initialize = [](void* object) {
                static_cast<Initializable*>(static_cast<T*>(object))->Initialize();
            };
        if constexpr (std::is_base_of_v<Tickable, T>)
            provider->tick = [](void* object) { static_cast<Tickable*>(static_cast<T*>(object))->Tick(); };
        if constexpr (std::is_base_of_v<Disposable, T>)
            provider->dispose = [](void* object) { static_cast<Disposable*>(static_cast<T*>(object))->Dispose(); };
        provider->isAuthored = std::is_base_of_v<Authored, T>;
        provider->atOnce = provider->initialize || provider->tick || provider->dispose;
        _container._providers.push_back(provider);
        (Role<T, Interfaces>::Add(_container, _id, provider), ...);
        return provider;
    }

    Container& _container;
    std::string _id;
};

template <class... Interfaces>
Container::Binding<Interfaces...> Container::Bind(std::string_view id) {
    return Binding<Interfaces...>(*this, id);
}

} // namespace engine
