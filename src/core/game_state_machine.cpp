/*
 * Runs several state machines side by side, one for each sink, with at most one current state in
 * each. A compose state can have sub states, of which it runs one at a time; its callbacks and its
 * sub's are called together. Changes go through `change` and `change_sub`, which check re-entry,
 * lock and permitted transitions and then call `Exit` and `Enter`. Callbacks may call back into
 * the machine, so the order in which ids are updated around them matters. Destroyed states are
 * only marked, and `FindState` hides them.
 */
#include "core/game_state_machine.h"

#include <algorithm>
#include <utility>

#include "core/text/format.h"

namespace client {

namespace {

template <typename List, typename Value>
void remove_first(List& list, const Value& value) {
    // Only the first match goes; a value that was added twice stays in the list once.
    const auto found = std::find(list.begin(), list.end(), value);
    if (found != list.end()) list.erase(found);
}

template <typename List, typename Value>
bool contains(const List& list, const Value& value) {
    return std::find(list.begin(), list.end(), value) != list.end();
}

template <typename Names>
std::uint16_t id_of(const Names& names, std::string_view name) {
    const auto found = names.find(name);
    return found == names.end() ? NULL_STATE_ID : found->second;
}

}  // namespace

void StateMachineState::RemoveOutStateId(Id id) { remove_first(m_out_state_id_list, id); }

void StateMachineState::RemoveOutStateName(std::string_view name) {
    remove_first(m_out_state_name_list, name);
}

bool StateMachineState::CanChangeFromState(Id old_state) const {
    const StateMachineState* const old = m_parent_machine.FindState(old_state);
    // With no current state there is nothing to leave, so any state may be entered.
    if (!old) return true;
    // The permission lies with the state being left: its out lists must name this one, by id or by
    // name. Both must also be in the same sink.
    return old->m_sink_id == m_sink_id && (contains(old->m_out_state_id_list, m_state_id) ||
                                           contains(old->m_out_state_name_list, m_state_name));
}

StateMachineState* StateMachineState::current_sub() const {
    // Null for a state that isn't a compose one, and for a compose state whose sub is unset or
    // destroyed.
    return m_compose_type == SCT_COMPOSE ? m_parent_machine.FindState(m_cur_run_sub) : nullptr;
}

bool StateMachineState::IsStateReEnter() const {
    // A compose state leaves the answer to its current sub. Without one it may be entered again,
    // whatever its own flag says.
    if (m_compose_type != SCT_COMPOSE) return m_can_re_enter;
    const StateMachineState* const sub = current_sub();
    return !sub || sub->m_can_re_enter;
}

bool StateMachineState::IsStateLock() const {
    // As with re-entry, the sub decides for a compose state; without a sub it isn't locked.
    if (m_compose_type != SCT_COMPOSE) return m_is_state_lock;
    const StateMachineState* const sub = current_sub();
    return sub && sub->m_is_state_lock;
}

std::uint32_t StateMachineState::GetActionFlag() const {
    const StateMachineState* const sub = current_sub();
    return sub ? sub->m_action_flag : m_action_flag;
}

void StateMachineState::SetSingleActionFlag(std::uint32_t bits, bool on) {
    m_action_flag = on ? m_action_flag | bits : m_action_flag & ~bits;
}

void StateMachineState::SetCallbackAsCListner(IGameStateListner* listner) {
    ClearCallbackInfo();
    if (listner) callback_ = listner;
}

void StateMachineState::SetCallbackAsMultiFuctions(Function enter, Function excute, Function exit) {
    ClearCallbackInfo();
    callback_ = Functions{std::move(enter), std::move(excute), std::move(exit)};
}

void StateMachineState::SetCallbackAsTable(Table table) {
    ClearCallbackInfo();
    if (table) callback_ = std::move(table);
}

void StateMachineState::ClearCallbackInfo() {
    // The member is emptied before `Free` is called, so a `Free` that leads back here finds no
    // listener and can't free it twice.
    const auto old = std::exchange(callback_, std::monostate());
    if (const auto* listner = std::get_if<IGameStateListner*>(&old)) (*listner)->Free();
}

void StateMachineState::run(Event event, std::optional<float> elapseTime) {
    if (const auto* listner = std::get_if<IGameStateListner*>(&callback_)) {
        switch (event) {
            case Event::kEnter:
                return (*listner)->OnStateEnter(*this);
            case Event::kUpdate:
                // The time is there because `Excute` is the one caller that passes `kUpdate`, and
                // it hands one over.
                return (*listner)->OnStateUpdate(*this, *elapseTime);
            case Event::kQuit:
                return (*listner)->OnStateQuit(*this);
        }
    }
    // A copy: the function may replace the callbacks that it stands in.
    Function function;
    if (const auto* functions = std::get_if<Functions>(&callback_)) {
        function = event == Event::kEnter    ? functions->enter
                   : event == Event::kUpdate ? functions->excute
                                             : functions->exit;
    } else if (const auto* table = std::get_if<Table>(&callback_)) {
        // The table is asked by name for each event, so what it answers may change between calls.
        // An empty function means that the event is ignored.
        function = (*table)(event == Event::kEnter    ? "StateEnter"
                            : event == Event::kUpdate ? "StateUpdate"
                                                      : "StateQuit");
    }
    if (function) function(m_state_name, elapseTime);
}

void StateMachineState::Enter() {
    run(Event::kEnter);
    // Calls `run` on the sub, not `Enter`: a sub state has no subs of its own.
    if (StateMachineState* const sub = current_sub()) sub->run(Event::kEnter);
}

void StateMachineState::Excute(float elapseTime) {
    run(Event::kUpdate, elapseTime);
    if (StateMachineState* const sub = current_sub()) sub->run(Event::kUpdate, elapseTime);
}

void StateMachineState::Exit() {
    // The reverse of `Enter`: the sub quits while its parent is still set up.
    if (StateMachineState* const sub = current_sub()) sub->run(Event::kQuit);
    run(Event::kQuit);
}

void StateMachineState::DestroyAllSubStates() {
    // Goes through a copy, since `DestroyState` erases each sub from this very list.
    for (const Id id : std::vector(m_sub_state_id_list)) m_parent_machine.DestroyState(id);
}

bool GameStateMachine::CreateSink(Id sink_id) {
    return CreateSinkImpl(sink_id, GetDefaultSinkNameFromId(sink_id));
}

bool GameStateMachine::CreateSink(std::string_view sink_name) {
    const auto free = std::find(m_state_sink_array.begin(), m_state_sink_array.end(), nullptr);
    // When no slot is free, this is the length of the array, and the range check in
    // `CreateSinkImpl` has to turn it down.
    return CreateSinkImpl(static_cast<Id>(free - m_state_sink_array.begin()), sink_name);
}

bool GameStateMachine::CreateSinkImpl(Id id, std::string_view name) {
    if (id >= MAX_STATE_SINK_NUM) return false;
    GameStateSink fresh{id, std::string(name)};
    // In place: a callback that replaces its own sink returns into a change of it.
    if (auto& slot = m_state_sink_array[id]) {
        *slot = std::move(fresh);
    } else {
        slot = std::make_unique<GameStateSink>(std::move(fresh));
    }
    m_sink_name_to_id.insert_or_assign(std::string(name), id);
    return true;
}

// `DestroyState` leaves the object in its slot, so the slot of a destroyed state doesn't count as
// free.
GameStateMachine::Id GameStateMachine::first_free_state() const {
    const auto free = std::find(m_state_array.begin(), m_state_array.end(), nullptr);
    return static_cast<Id>(free - m_state_array.begin());
}

StateMachineState* GameStateMachine::CreateNormalState(Id state_id, Id sink_id) {
    return CreateStateImpl(state_id, GetDefaultStateNameFromId(state_id), sink_id, SCT_NORMAL,
                           NULL_STATE_ID);
}

StateMachineState* GameStateMachine::CreateNormalState(std::string_view state_name,
                                                       std::string_view sink_name) {
    return CreateStateImpl(first_free_state(), state_name, GetSinkIdFromName(sink_name), SCT_NORMAL,
                           NULL_STATE_ID);
}

StateMachineState* GameStateMachine::CreateComposeState(Id state_id, Id sink_id) {
    return CreateStateImpl(state_id, GetDefaultStateNameFromId(state_id), sink_id, SCT_COMPOSE,
                           NULL_STATE_ID);
}

StateMachineState* GameStateMachine::CreateComposeState(std::string_view state_name,
                                                        std::string_view sink_name) {
    return CreateStateImpl(first_free_state(), state_name, GetSinkIdFromName(sink_name),
                           SCT_COMPOSE, NULL_STATE_ID);
}

StateMachineState* GameStateMachine::CreateSubState(Id state_id, Id sink_id, Id parent_id) {
    return CreateStateImpl(state_id, GetDefaultStateNameFromId(state_id), sink_id, SCT_SUB,
                           parent_id);
}

StateMachineState* GameStateMachine::CreateSubState(std::string_view state_name,
                                                    std::string_view sink_name,
                                                    std::string_view parent_name) {
    return CreateStateImpl(first_free_state(), state_name, GetSinkIdFromName(sink_name), SCT_SUB,
                           GetStateIdFromName(parent_name));
}

StateMachineState* GameStateMachine::CreateStateImpl(Id id, std::string_view name, Id sink_id,
                                                     StateComposeType type, Id parent_id) {
    // All checks come before the first change, so a refused state leaves no trace in any list.
    GameStateSink* const in = sink(sink_id);
    if (id >= MAX_STATE_NUM || !in || m_state_array[id]) return nullptr;
    if (type == SCT_SUB) {
        StateMachineState* const parent = FindState(parent_id);
        // A sub state needs a living compose state as its parent, and both must be in the same
        // sink.
        if (!parent || parent->m_compose_type != SCT_COMPOSE || parent->m_sink_id != sink_id) {
            return nullptr;
        }
        // A sub is listed with its parent only; the sink's list holds normal and compose states.
        parent->m_sub_state_id_list.push_back(id);
    } else {
        in->contain_state_id_list.push_back(id);
    }
    m_state_array[id].reset(new StateMachineState(*this, id, name, sink_id, type, parent_id));
    // When a name is used again, it leads to the newest state of that name.
    m_name_2_id.insert_or_assign(std::string(name), id);
    return m_state_array[id].get();
}

bool GameStateMachine::ChangeState(Key state, bool ignore_state_lock) {
    return change(FindState(state), false, ignore_state_lock);
}

// Forcing skips the lock and the out lists, but a state that is already running still has to allow
// re-entry.
bool GameStateMachine::ChangeStateForce(Key state) { return change(FindState(state), true, true); }

bool GameStateMachine::change(StateMachineState* state, bool forced, bool ignore_state_lock) {
    if (!state) return false;
    // Changing to the running state means leaving and entering it again. Neither the lock nor the
    // out lists are asked, and the current and previous ids stay as they are.
    if (is_running(*state)) {
        if (!state->IsStateReEnter()) return false;
        state->Exit();
        state->Enter();
        return true;
    }

    GameStateSink& in = *sink(state->m_sink_id);
    StateMachineState* const running = FindState(in.cur_state_id);
    // Comes before the branch for sub states, so a locked sub also holds back a change to another
    // sub of the same parent.
    if (!ignore_state_lock && running && running->IsStateLock()) return false;
    if (state->m_compose_type == SCT_SUB) return change_sub(*state, in, forced);
    if (!forced && !state->CanChangeFromState(in.cur_state_id)) return false;

    if (running) running->Exit();
    // In an unforced change the enter callback runs while the sink still names the old state as
    // current; in a forced one the new state is current already. Code in the callback that asks
    // `IsInState` gets different answers in the two cases.
    if (!forced) state->Enter();
    // Going from state 3 to state 5 leaves 5 as the current id and 3 as the previous one.
    in.previous_state_id = std::exchange(in.cur_state_id, state->m_state_id);
    if (forced) state->Enter();
    return true;
}

bool GameStateMachine::change_sub(StateMachineState& state, GameStateSink& in, bool forced) {
    // A living sub has a living parent, because `DestroyState` destroys the subs before it marks
    // their parent.
    StateMachineState& parent = *FindState(state.m_parent_state_id);
    // With the parent running, only the subs change places: the parent's own callbacks aren't
    // called, and the sink's ids stay. The out lists that count are those of the old sub.
    if (is_running(parent)) {
        if (!forced && !state.CanChangeFromState(parent.m_cur_run_sub)) return false;
        if (StateMachineState* const old = parent.current_sub()) old->Exit();
        parent.m_previous_sub = parent.m_cur_run_sub;
        state.Enter();
        // Set after `Enter`, so during both callbacks the old sub still counts as the running one.
        parent.m_cur_run_sub = state.m_state_id;
        return true;
    }

    // Here the sink's current state gives way to the parent, so the parent is what that state's
    // out lists must name. The sub itself isn't checked.
    if (!forced && !parent.CanChangeFromState(in.cur_state_id)) return false;
    // Has to come before `parent.Enter()`, which enters whatever sub is set. If the parent last
    // ran sub 7 and 8 is wanted, 7 becomes the previous sub, and the parent and then 8 are
    // entered.
    parent.m_previous_sub = std::exchange(parent.m_cur_run_sub, state.m_state_id);
    if (StateMachineState* const running = FindState(in.cur_state_id)) running->Exit();
    parent.Enter();
    in.previous_state_id = std::exchange(in.cur_state_id, parent.m_state_id);
    return true;
}

// Leaves the sink without a current state. Neither a lock nor an out list can prevent it.
void GameStateMachine::SinkToNullState(Key key) {
    GameStateSink* const in = sink(key);
    if (!in) return;
    in->previous_state_id = in->cur_state_id;
    if (StateMachineState* const running = FindState(in->cur_state_id)) running->Exit();
    // Cleared after `Exit`, so the quit callback still finds its state running.
    in->cur_state_id = NULL_STATE_ID;
}

void GameStateMachine::Update(float elapse_time) {
    for (const auto& in : m_state_sink_array) {
        // Looked up when the sink's turn comes, so a change made by the callback of an earlier
        // sink takes effect in the same round. A state that destroys itself in its callback stays
        // in memory, since it is only marked.
        StateMachineState* const running = in ? FindState(in->cur_state_id) : nullptr;
        if (running) running->Excute(elapse_time);
    }
}

bool GameStateMachine::is_running(const StateMachineState& state) const {
    if (state.m_compose_type != SCT_SUB) {
        return sink(state.m_sink_id)->cur_state_id == state.m_state_id;
    }
    const StateMachineState* const parent = FindState(state.m_parent_state_id);
    // Being the parent's current sub isn't enough: a parent that is left keeps `m_cur_run_sub`, so
    // it has to be running too. For the same reason, changing to a compose state directly enters
    // the sub it ran last.
    return parent && parent->m_cur_run_sub == state.m_state_id && is_running(*parent);
}

bool GameStateMachine::IsInState(Key state) const {
    const StateMachineState* const found = FindState(state);
    return found && is_running(*found);
}

GameStateMachine::Id GameStateMachine::GetSinkRunState(Id sink_id) const {
    const GameStateSink* const in = sink(sink_id);
    return in ? in->cur_state_id : NULL_STATE_ID;
}

std::optional<std::string> GameStateMachine::GetSinkRunState(std::string_view sink_name) const {
    // Gives nullopt when the sink is unknown and when it runs no state.
    return GetStateNameFromId(GetSinkRunState(GetSinkIdFromName(sink_name)));
}

StateMachineState* GameStateMachine::FindState(Key state) const {
    // A key holds either a name or an id; a name is turned into an id first, so both take the same
    // checks.
    const auto* name = std::get_if<std::string_view>(&state.key_);
    const Id id = name ? GetStateIdFromName(*name) : std::get<Id>(state.key_);
    StateMachineState* const found = id < MAX_STATE_NUM ? m_state_array[id].get() : nullptr;
    // Keeps destroyed states from being found, although their objects and names are still there.
    return found && !found->destroyed_ ? found : nullptr;
}

GameStateSink* GameStateMachine::sink(Key key) const {
    const auto* name = std::get_if<std::string_view>(&key.key_);
    const Id id = name ? GetSinkIdFromName(*name) : std::get<Id>(key.key_);
    return id < MAX_STATE_SINK_NUM ? m_state_sink_array[id].get() : nullptr;
}

const GameStateSink* GameStateMachine::FindSink(Key key) const { return sink(key); }

void GameStateMachine::DestroyState(Key key) {
    StateMachineState* const state = FindState(key);
    if (!state) return;
    GameStateSink& in = *sink(state->m_sink_id);
    const Id id = state->m_state_id;
    // Finds nothing for a sub state, which its parent lists instead.
    std::erase(in.contain_state_id_list, id);
    // Remembered before `Exit`, whose callback may itself change what is running.
    const bool ran = is_running(*state);
    if (ran) state->Exit();

    if (state->m_compose_type == SCT_SUB) {
        if (StateMachineState* const parent = FindState(state->m_parent_state_id)) {
            // Both ids are dropped, so the parent is left with neither a current nor a previous
            // sub.
            if (ran) parent->m_cur_run_sub = parent->m_previous_sub = NULL_STATE_ID;
            std::erase(parent->m_sub_state_id_list, id);
        }
    } else {
        if (ran) in.cur_state_id = in.previous_state_id = NULL_STATE_ID;
        // The subs go while their parent can still be found, so that each can take itself out of
        // its list.
        state->DestroyAllSubStates();
    }
    // Comes last, because from here on `FindState` no longer finds the state, and the quit
    // callbacks and the subs above need it.
    state->destroyed_ = true;
}

GameStateMachine::Id GameStateMachine::GetStateIdFromName(std::string_view name) const {
    // Names aren't removed when a state is destroyed, so this can give the id of a destroyed one;
    // `FindState` tells whether it still lives.
    return id_of(m_name_2_id, name);
}

GameStateMachine::Id GameStateMachine::GetSinkIdFromName(std::string_view name) const {
    return id_of(m_sink_name_to_id, name);
}

std::optional<std::string> GameStateMachine::GetStateNameFromId(Id id) const {
    const StateMachineState* const state = FindState(id);
    return state ? std::optional(state->m_state_name) : std::nullopt;
}

std::optional<std::string> GameStateMachine::GetSinkNameFromId(Id id) const {
    const GameStateSink* const in = sink(id);
    return in ? std::optional(in->sink_name) : std::nullopt;
}

std::string GameStateMachine::GetDefaultStateNameFromId(Id id) {
    return format("_def_state_{0:D}", id);
}

std::string GameStateMachine::GetDefaultSinkNameFromId(Id id) {
    return format("_def_sink_{0:D}", id);
}

}  // namespace client
