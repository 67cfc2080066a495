#pragma once

#include "engine/flow/activity.h"
#include "engine/flow/flow.h"
#include "framework/server/calls/call.h"
#include "framework/server/calls/sent_call.h"

/// What pays or gives is done once, also if the game is killed before its answer comes, or another device goes on.
///
/// Nobody has to do anything for that: a call whose row in the catalogue begins with `Once` is asked like all others.
/// The saved game has the question, with the id by which the server knows it, until it is answered. Whoever asks the
/// same again gets the answer to that.
///
/// A server that doesn't keep its answers can't repeat them. There the player's record tells whether it did what it was
/// asked, and only what it didn't do is sent again.
namespace game {

class CallFactory;

/// Whoever has the saved game.
struct IPaymentKeeper {
    virtual ~IPaymentKeeper() = default;
    /// Saves the game, with what `Payments::Sent` says. Tells whether the server has its copy: then nobody who goes on
    /// with the game, here or on another device, pays twice, or for what they haven't got.
    virtual engine::Flow<bool> KeepPayments() = 0;
};

class Payments final : public engine::Object {
public:
    /// Sends it when all that were asked before are settled.
    void Ask(std::shared_ptr<CallBase> call);
    /// A call has ended, with an answer or without. True if whoever asked must not hear of that yet.
    bool HoldsBack(const CallBase& call);
    /// Forgets everything, as the player may be another from now on.
    void Stop();

    // The saved game

    const std::vector<SentCall>& Sent() const { return _sent; }
    /// What a saved game knew; an empty list for a new player. If there is a `keeper`, nothing that pays or gives is
    /// sent before this is called. Once after each login: later this object knows more.
    void Remember(const std::vector<SentCall>& sent);
    engine::Ref<IPaymentKeeper> keeper;

private:
    engine::Flow<> Settle(std::shared_ptr<CallBase> call);
    /// Finds out what became of all that was sent. False if the server can't be asked.
    engine::Flow<bool> FetchRecord();
    void LookIntoRecord();
    /// The members of the player's record with these names.
    engine::Json Record(std::string_view members) const;

    engine::Activity _work; // one is being settled
    const CallBase* _underWay = nullptr;
    bool _isAnswered = false; // the last one that was under way
    std::vector<SentCall> _sent;
    bool _isRemembered = false;

    engine::Injected<CallFactory> _callFactory;
    engine::Injected<class WebCallJsonEngine> _engine;
    engine::Injected<UserModel> _player;
    engine::Injected<GameDynamicModel> _dynamicData;
};

} // namespace game
