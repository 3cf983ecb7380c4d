// `GameStateMachine`: states that take turns, in up to 16 independent channels called sinks.
//
//     GameStateMachine machine;
//     machine.CreateSink("update_main");
//     machine.CreateNormalState("download", "update_main")->SetCallbackAsCListner(&download);
//     machine.ChangeStateForce("download");
//     machine.Update(seconds);                                 // each frame
//
// A sink runs one state at most. A compose state has sub states of its own, of which one at most
// runs inside it, and is remembered for the next time. A state is left only for one on its list of
// successors, and not while it is locked; a forced change heeds neither. What a state does on being
// entered, on each update and on being left is a listener object, three functions, or a table of
// functions.
//
// Where a state or sink is asked for, its id or its name will do; names may be taken over by later
// states. A refusal shows in the result alone. A callback may change and destroy states in its
// turn; what it throws goes to the caller. A destroyed state stays in memory as long as the
// machine, and its id is not given again. Main thread only.
#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace client {

inline constexpr std::uint16_t NULL_STATE_ID = 65535;
inline constexpr std::uint16_t NULL_STATE_SINK_ID = 65535;
inline constexpr std::uint32_t MAX_STATE_SINK_NUM = 16;
inline constexpr std::uint32_t MAX_STATE_NUM = 64;

enum StateComposeType { SCT_NORMAL, SCT_SUB, SCT_COMPOSE };

class GameStateMachine;
class StateMachineState;

// Stays with its owner; `Free` tells that the state has let go of it.
class IGameStateListner {
public:
    virtual ~IGameStateListner() = default;
    virtual void OnStateEnter(StateMachineState&) {}
    virtual void OnStateQuit(StateMachineState&) {}
    virtual void OnStateUpdate(StateMachineState&, float /*elapseTime*/) {}
    virtual void Free() {}
};

class StateMachineState {
public:
    using Id = std::uint16_t;
    // Called with the state's name, and for an update with the seconds that have passed.
    using Function = std::function<void(const std::string& state, std::optional<float> elapseTime)>;
    // Finds "StateEnter", "StateUpdate" or "StateQuit", anew for each call; may find none.
    using Table = std::function<Function(std::string_view function)>;

    Id GetSinkId() const { return m_sink_id; }
    Id GetId() const { return m_state_id; }
    const std::string& GetName() const { return m_state_name; }
    StateComposeType GetComposeType() const { return m_compose_type; }

    // The successors, by id or by name.
    void AddOutStateId(Id id) { m_out_state_id_list.push_back(id); }
    void RemoveOutStateId(Id id);
    void AddOutStateName(std::string_view name) { m_out_state_name_list.emplace_back(name); }
    void RemoveOutStateName(std::string_view name);
    // Whether this state may follow that one.
    bool CanChangeFromState(Id old_state) const;

    // Whether a change to this state while it runs leaves and enters it again.
    void SetStateCanReEnter(bool can) { m_can_re_enter = can; }
    // A compose state answers these for its current sub state.
    bool IsStateReEnter() const;
    bool IsStateLock() const;
    std::uint32_t GetActionFlag() const;
    void SetSingleActionFlag(std::uint32_t bits, bool on);

    void SetCallbackAsCListner(IGameStateListner* listner);
    void SetCallbackAsMultiFuctions(Function enter, Function excute, Function exit);
    void SetCallbackAsTable(Table table);
    void ClearCallbackInfo();

    // The state's own callback and that of its current sub state.
    void Enter();
    void Excute(float elapseTime);
    void Exit();

    void DestroyAllSubStates();

private:
    friend class GameStateMachine;
    struct Functions {
        Function enter, excute, exit;
    };
    enum class Event { kEnter, kUpdate, kQuit };

    StateMachineState(GameStateMachine& machine, Id id, std::string_view name, Id sink,
                      StateComposeType type, Id parent)
        : m_parent_machine(machine),
          m_sink_id(sink),
          m_state_id(id),
          m_state_name(name),
          m_compose_type(type),
          m_parent_state_id(parent) {}

    StateMachineState* current_sub() const;
    void run(Event event, std::optional<float> elapseTime = {});

    GameStateMachine& m_parent_machine;
    const Id m_sink_id;
    const Id m_state_id;
    const std::string m_state_name;
    const StateComposeType m_compose_type;
    const Id m_parent_state_id;
    std::vector<Id> m_out_state_id_list;
    std::vector<std::string> m_out_state_name_list;
    std::vector<Id> m_sub_state_id_list;
    Id m_cur_run_sub = NULL_STATE_ID;
    Id m_previous_sub = NULL_STATE_ID;
    std::uint32_t m_action_flag = std::numeric_limits<std::uint32_t>::max();
    bool m_can_re_enter = false;
    bool m_is_state_lock = false;
    bool destroyed_ = false;
    std::variant<std::monostate, IGameStateListner*, Functions, Table> callback_;
};

struct GameStateSink {
    std::uint16_t id;
    std::string sink_name;
    std::uint16_t cur_state_id = NULL_STATE_ID;
    std::uint16_t previous_state_id = NULL_STATE_ID;
    std::vector<std::uint16_t> contain_state_id_list{};  // without the sub states
};

class GameStateMachine {
public:
    using Id = std::uint16_t;

    // The id or the name of a state or a sink.
    class Key {
    public:
        template <std::integral Number>
        Key(Number id) : key_(static_cast<Id>(id)) {}
        Key(const char* name) : key_(std::string_view(name ? name : "")) {}
        Key(std::string_view name) : key_(name) {}
        Key(const std::string& name) : key_(std::string_view(name)) {}

    private:
        friend class GameStateMachine;
        std::variant<Id, std::string_view> key_;
    };

    GameStateMachine() = default;
    GameStateMachine(const GameStateMachine&) = delete;
    GameStateMachine& operator=(const GameStateMachine&) = delete;

    // By id, a sink that exists is replaced by a new one; by name, the first free id is taken.
    bool CreateSink(Id sink_id);
    bool CreateSink(std::string_view sink_name);

    // Null when there is no such sink or parent, or no such id is free.
    StateMachineState* CreateNormalState(Id state_id, Id sink_id);
    StateMachineState* CreateNormalState(std::string_view state_name, std::string_view sink_name);
    StateMachineState* CreateComposeState(Id state_id, Id sink_id);
    StateMachineState* CreateComposeState(std::string_view state_name, std::string_view sink_name);
    StateMachineState* CreateSubState(Id state_id, Id sink_id, Id parent_id);
    StateMachineState* CreateSubState(std::string_view state_name, std::string_view sink_name,
                                      std::string_view parent_name);

    // True when a state was entered. A forced change to a normal or compose state names the new
    // state as the running one before it is entered, so that it may force the next change itself.
    bool ChangeState(Key state, bool ignore_state_lock = false);
    bool ChangeStateForce(Key state);
    void SinkToNullState(Key sink);

    // Runs the execute callback of each sink's running state, in the order of the sinks' ids.
    void Update(float elapse_time);

    bool IsInState(Key state) const;
    // By id, `NULL_STATE_ID` when nothing runs; by name, none.
    Id GetSinkRunState(Id sink_id) const;
    std::optional<std::string> GetSinkRunState(std::string_view sink_name) const;

    StateMachineState* FindState(Key state) const;
    const GameStateSink* FindSink(Key sink) const;
    void DestroyState(Key state);

    Id GetStateIdFromName(std::string_view name) const;
    Id GetSinkIdFromName(std::string_view name) const;
    std::optional<std::string> GetStateNameFromId(Id id) const;
    std::optional<std::string> GetSinkNameFromId(Id id) const;
    static std::string GetDefaultStateNameFromId(Id id);
    static std::string GetDefaultSinkNameFromId(Id id);

private:
    using Names = std::map<std::string, Id, std::less<>>;

    bool CreateSinkImpl(Id id, std::string_view name);
    StateMachineState* CreateStateImpl(Id id, std::string_view name, Id sink, StateComposeType type,
                                       Id parent);
    Id first_free_state() const;
    GameStateSink* sink(Key key) const;
    bool is_running(const StateMachineState& state) const;
    bool change(StateMachineState* state, bool forced, bool ignore_state_lock);
    bool change_sub(StateMachineState& state, GameStateSink& sink, bool forced);

    std::array<std::unique_ptr<StateMachineState>, MAX_STATE_NUM> m_state_array;
    std::array<std::unique_ptr<GameStateSink>, MAX_STATE_SINK_NUM> m_state_sink_array;
    Names m_name_2_id;
    Names m_sink_name_to_id;
};

}  // namespace client
