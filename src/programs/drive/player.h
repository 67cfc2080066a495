#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/inject/container.h"

namespace game {
class CityController;
}

/// What the game tells of itself; empty if it's no text.
std::string Ask(const char* report, const char* member);
/// The button of an answer to the question that a prisoner is asked. Empty if there is none now.
std::string AnswerButton(std::string_view kind);

/// Somebody who builds up a station by its rules: they follow the lessons, pay each price, wait for what is built, need
/// a moment for everything, and see nothing that isn't on the screen. They tell of all they buy and of all that is new.
class Player {
public:
    enum class Habit {
        Cheapest, ///< buys the cheapest thing as soon as there is money for it
        Greedy,   ///< buys the dearest thing that the money is enough for
    };
    struct Hands {
        std::function<bool(std::string_view name)> tap; ///< false if that can't be tapped now
        std::function<void(double seconds)> wait;
    };

    explicit Player(Hands hands) : _hands(std::move(hands)) {}
    virtual ~Player() = default;

    /// Tells at the end how the time went. Whoever comes back still knows what they have seen before.
    void Play(engine::Container& game, Habit habit, double minutes);

protected:
    /// When something happened in this time, and the longest time without.
    struct Pace {
        int count = 0;
        double last = 0, longest = 0; // seconds
        void Add(double now);
    };
    Pace _purchases, _news;
    int _won = 0;        // quests, arrests and prizes
    int _questioned = 0; // prisoners who wanted to confess

    static double Now();
    template <class T>
    T& The() const {
        return _game->Get<T>();
    }

    void Begin(engine::Container& game, Habit habit);
    /// Until `end`. False if it stopped before that, as nothing was bought for `patience` seconds.
    bool PlayUntil(double end, double patience);

    /// What somebody does in a menu; the next deed closes it.
    template <class Menu, class Act, class... About>
    void Open(Act act, About&&... about) {
        auto& menu = The<Menu>();
        if constexpr (requires { menu.ShowMenu(about...).Detach(); })
            menu.ShowMenu(about...).Detach();
        else
            menu.ShowMenu(about...);
        _hasAsked = true;
        Wait(reading);
        if (IsMenuOpen()) act(menu);
    }
    bool Tap(std::string_view name);
    bool IsMenuOpen() const;

    static constexpr double glance = 0.5, reading = 1.5; // seconds
    /// Tells of every menu that opens meanwhile, unless the player has just asked for something.
    void Wait(double seconds);

    /// Whatever somebody has in mind beyond building up their station. Menus may be open.
    virtual bool FollowWhim() { return false; }
    /// Where they want to be.
    virtual game::CityController* WantedCity() const;

    virtual void Look();
    /// Something that is bought level by level. The first of its kind is new.
    void See(const std::string& id, const std::string& kind, int level);
    void SeeNew(const std::string& what);
    void Tell(const std::string& what) const;

private:
    struct Offer {
        double price;
        std::function<void()> buy;
    };

    // What they do, the most urgent first. Each tells whether there was anything to do.

    bool FollowLesson();
    bool AnswerPrisoner();
    bool CloseMenu();
    bool VisitRoom();
    bool CatchWanted();
    bool WinEvent();
    bool Travel();
    bool Hire();
    bool Buy();

    std::vector<Offer> Offers();
    void OfferZones(std::vector<Offer>& offers);
    void OfferDistricts(std::vector<Offer>& offers);
    void OfferCriminals(std::vector<Offer>& offers);
    void TellAll();

    const Hands _hands;
    engine::Ref<engine::Container> _game;
    Habit _habit = Habit::Cheapest;
    std::map<std::string, int> _levels; // of everything that can be bought
    std::set<std::string> _known;
    std::set<std::string> _openMenus;
    bool _hasAsked = false; // since the last wait
    double _secondsWithoutIncome = 0;
};
