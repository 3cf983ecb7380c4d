// The classes of the test game: something of everything that a description can offer to scripts.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/lua/values.h"
#include "engine/object/describe.h"

namespace engine {

struct Item {
    std::string label = "thing";
    double weight = 1;

    Item() = default;
    Item(std::string label, double weight) : label(std::move(label)), weight(weight) {}
    // Changes the item in place, so a second call adds to the first: "thing", "shiny thing",
    // "shiny shiny thing".
    void Polish() { label = "shiny " + label; }

    static void describe(Describe<Item>& c) {
        c.constructor<>()
            .constructor<std::string, double>()
            .property<&Item::label>("label")
            .property<&Item::weight>("weight")
            .function<&Item::Polish>("Polish");
    }
};

class Creature : public Object {
public:
    // The gap between 0 and 5 tells an enumerator's value from its position in the list.
    enum class Mood { kCalm, kAngry = 5 };

    int health = 10;
    Mood mood = Mood::kCalm;
    Ref<Creature> partner;
    Vector3 place{0};
    std::shared_ptr<Item> carried;
    std::function<int(int)> on_hurt;
    LuaFunction listener;
    LuaTable notes;
    // Counts what Creature::New makes. It is never set back, so it goes on from one test to the
    // next within the process.
    static inline int born = 0;
    // Holds plain pointers without owning them: the constructor adds, the destructor erases.
    // Wolves are in it too, through their base.
    static inline std::vector<Creature*> all;  // for the tests to clear away

    Creature() { all.push_back(this); }
    ~Creature() override { std::erase(all, this); }

    // Health falls before the callback runs, so the callback sees the new value. With health 10
    // and no callback, Hurt(3) returns 7; with one, its result is returned instead.
    int Hurt(int by) {
        health -= by;
        return on_hurt ? on_hurt(by) : health;
    }
    std::string Say() const { return name() + " says nothing"; }
    std::string Say(const std::string& what) const { return name() + " says " + what; }
    std::string Say(int times) const { return name() + " says it " + std::to_string(times) + "x"; }
    std::string Say(const Creature& to) const { return name() + " talks to " + to.name(); }
    // Hands back three results, two of them through references. Measure(1.5) gives true, 3 and
    // "m"; a scale of 0 or less still fills both references and gives false.
    bool Measure(float scale, float& width, std::string& unit) const {
        width = 2 * scale;
        unit = "m";
        return scale > 0;
    }
    void Fail() const { throw std::runtime_error("no way"); }
    void Tell(int news) const { listener.call(news); }
    // A missing entry gives "none" instead of an error.
    std::string Note(const std::string& about) const {
        return notes.get<std::string>(about).value_or("none");
    }
    static int Sum(const std::vector<int>& numbers) {
        int sum = 0;
        for (int number : numbers) sum += number;
        return sum;
    }
    // Takes the map by value and doubles that copy, so the caller's prices stay as they were.
    static std::map<std::string, double> Double(std::map<std::string, double> prices) {
        for (auto& [name, price] : prices) price *= 2;
        return prices;
    }
    // Without a greeting, Greet("Rex", nullopt) gives "Hello Rex".
    static std::string Greet(const std::string& who, std::optional<std::string> how) {
        return how.value_or("Hello") + " " + who;
    }
    // The name is set after the constructor has run, so the entry in all exists before the name
    // does.
    static Creature* New(const std::string& name) {
        Creature* creature = make<Creature>();
        creature->set_name(name);
        ++born;
        return creature;
    }

    // Four functions share the name "Say", told apart by their parameters. The casts pick one
    // overload each, since &Creature::Say alone is ambiguous. Say0 needs no cast and also serves
    // as the getter of "words", which has no setter. A new overload of Say needs its own cast
    // here.
    static void describe(Describe<Creature>& c) {
        c.function<&New>("New")
            .function<&destroy_now>("Destroy")
            .property<&Object::name, &Object::set_name>("name")
            .property<&Creature::health>("health")
            .property<&Creature::mood>("mood")
            .property<&Creature::partner>("partner")
            .property<&Creature::place>("place")
            .property<&Creature::carried>("carried")
            .property<&Creature::on_hurt>("onHurt")
            .property<&Creature::listener>("listener")
            .property<&Creature::notes>("notes")
            .property<&Creature::Say0>("words")
            .property<&born>("born")
            .function<&Creature::Hurt>("Hurt", "by")
            .function<&Creature::Say0>("Say")
            .function<static_cast<std::string (Creature::*)(const std::string&) const>(
                &Creature::Say)>("Say", "what")
            .function<static_cast<std::string (Creature::*)(int) const>(&Creature::Say)>("Say",
                                                                                         "times")
            .function<static_cast<std::string (Creature::*)(const Creature&) const>(
                &Creature::Say)>("Say")
            .function<&Creature::Measure>("Measure")
            .function<&Creature::Fail>("Fail")
            .function<&Creature::Tell>("Tell")
            .function<&Creature::Note>("Note")
            .function<&Sum>("Sum")
            .function<&Double>("Double")
            .function<&Greet>("Greet")
            .function<[](const Item& item) { return std::pair(item.label, item.weight); }>("Look")
            .constant("LEGS", 4)
            .constant("KIND", "animal")
            .enumeration<Mood>("Mood", {{"Calm", Mood::kCalm}, {"Angry", Mood::kAngry}})
            .nested<Item>();
    }

private:
    // Gives the overload without arguments an unambiguous address for describe().
    std::string Say0() const { return Say(); }
};

class Wolf : public Creature {
public:
    // Hides the four overloads of Creature in C++, so &Wolf::Say below needs no cast.
    std::string Say(bool loud) const { return loud ? "WOOF" : "woof"; }
    // Unlike Creature::New, it gives no name and doesn't raise born.
    static Wolf* New() { return make<Wolf>(); }

    // Names its base, then registers "New" and "Say" again, names that Creature's description uses
    // as well.
    static void describe(Describe<Wolf>& c) {
        c.base<Creature>().function<&New>("New").function<&Wolf::Say>("Say");
    }
};

}  // namespace engine
