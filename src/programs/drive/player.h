#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/inject/container.h"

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

    /// Ends with what the time was like. Who comes back knows what they have seen before.
    void Play(engine::Container& game, Habit habit, double minutes);

private:
    struct Offer {
        double price;
        std::function<void()> buy;
    };

    template <class T>
    T& The() const;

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
    template <class Menu, class Act, class... About>
    void Open(Act act, About&... about);

    // What they see

    void Look();
    /// Something that is bought level by level. The first of its kind is new.
    void See(const std::string& id, const std::string& kind, int level);
    void SeeNew(const std::string& what);
    void Tell(const std::string& what) const;
    void TellAll();

    const Hands _hands;
    engine::Ref<engine::Container> _game;
    Habit _habit = Habit::Cheapest;
    int _answers = 0;                   // given to prisoners
    std::map<std::string, int> _levels; // of everything that can be bought
    std::set<std::string> _known;

    /// When something happened in this time, and the longest time without.
    struct Pace {
        int count = 0;
        double last = 0, longest = 0; // seconds
        void Add(double now);
    };
    Pace _purchases, _news;
    double _secondsWithoutIncome = 0;
};
