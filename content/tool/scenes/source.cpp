/*
 * Composes the entries of one scene from its file, the bases it extends and a variant. `Composer`
 * starts with an empty scene and goes down the chain of bases first; each layer is laid over the
 * result on the way back up, and the variant comes last. Values given in `with` travel down until
 * a layer declares them, and the resolved parameters come back up for the layers above. Names of
 * dropped nodes gather in `source.dropped` throughout, so that later mentions of them are passed
 * over instead of failing. `mergeSample` also serves the writing of samples.
 */
#include "content/tool/scenes/source.h"

#include "content/tool/scenes/parameters.h"

#include <algorithm>

namespace content {

namespace {

// What a variant may contain. A layer from a file may also have "file", "extends" and
// "parameters".
constexpr std::string_view layerKeys
    = "with size class outlets texts variables scrolls nodes timelines does anchors samples change drop";
// Bounds the recursion of `add`, which would not end if a scene extended itself. Sixteen bases
// pass; one more fails.
constexpr int mostBases = 16;

// Depth first, a node before those in it, and the first match wins. The pointer leads into the
// tree and holds until a `children` list on its way is changed.
template <typename Test> Entry* findNode(Entry& holder, Test test)
{
    Entry* nodes = holder.find("nodes");
    for (size_t i = 0; nodes && i < nodes->children.size(); ++i) {
        Entry& node = nodes->children[i];
        if (Entry* found = test(node) ? &node : findNode(node, test))
            return found;
    }
    return nullptr;
}

// Removes all nodes of that name on the first level where it finds one, and looks deeper only if
// this level had none.
bool removeNode(Entry& holder, const std::string& name)
{
    Entry* nodes = holder.find("nodes");
    if (!nodes)
        return false;
    return std::erase_if(nodes->children, [&](const Entry& node) { return node.key == name; }) > 0
        || std::ranges::any_of(nodes->children, [&](Entry& node) { return removeNode(node, name); });
}

// `more` must not be a part of `to.children`, since the insertion can move that list while it is
// read.
void append(Entry& to, std::span<const Entry> more) { to.children.insert(to.children.end(), more.begin(), more.end()); }

// A member that is there already is replaced whole, not merged.
void overwrite(Entry& to, std::span<const Entry> members)
{
    for (const Entry& member : members)
        to.member(member.key) = member;
}

// Lays a scene over its base, or a variant over its scene.
class Composer {
public:
    explicit Composer(const Lookup& lookup) : lookup(lookup) { }

    // `variant` is taken by value because its ranges are written out in place. Its `with` goes to
    // the top layer as given values, and the rest is laid over when all layers are done. The
    // result is moved out, so a composer serves for one call.
    SceneSource compose(const Entry& written, Entry variant)
    {
        source.entries = written.map("", {});
        variant.allowOnly(layerKeys);
        writeOutRanges(variant);
        add(written, variant.member("with"), {}, 0);
        layOver(variant);
        return std::move(source);
    }

private:
    // `given` comes from the `with` of the layers above, and `above` holds their parameters. Gives those of this layer and below.
    Parameters add(Entry layer, Entry given, const Parameters& above, int depth)
    {
        layer.allowOnly(layerKeys, "file extends parameters");
        Parameters parameters = takeParameters(layer, given, above);
        // `with` and `extends` are filled in ahead of the rest, because they decide which base is
        // read and what it is given. The rest has to wait for the parameters that come back from
        // the base.
        Entry head = layer.map("", { layer.member("with") });
        if (const Entry* base = layer.find("extends"))
            head.children.push_back(*base);
        Parameters known = parameters;
        // Values that this layer does not declare can still be named in its `with` and `extends`.
        // `emplace` lets the layer's own parameters win.
        for (const Entry& value : given.children)
            known.emplace(value.key, value);
        fillIn(head, known, source.dropped);
        writeOutRanges(head);

        Entry forBase = head.member("with");
        // Values from above replace those that this layer gives its base: if the layer says
        // "title: A" and the variant "title: B", the base gets B.
        overwrite(forBase, given.children);
        if (const Entry* base = head.find("extends")) {
            if (depth == mostBases)
                base->fail("the scene extends itself");
            Parameters forBelow = parameters;
            // `insert` keeps what is there, so for the base the nearer layer's parameter hides one
            // of the same name further up.
            forBelow.insert(above.begin(), above.end());
            // The call has laid the base into `source.entries` when it returns. `merge` leaves
            // this layer's parameters as they are and adds the ones that it lacks.
            parameters.merge(add(lookup.base(*base, base->quoted), forBase, forBelow, depth + 1));
        } else if (!forBase.children.empty()) {
            // Nothing below can take the value any more, so a misspelt parameter ends up here.
            forBase.children.front().fail("no such parameter: " + forBase.children.front().key);
        }

        for (const char* key : { "file", "parameters", "with" })
            layer.remove(key);
        fillIn(layer, parameters, source.dropped);
        writeOutRanges(layer);
        layOver(layer);
        return parameters;
    }

    // What the layer does not declare stays in `given`, for its base. A default may name the parameters before it.
    Parameters takeParameters(const Entry& layer, Entry& given, const Parameters& above)
    {
        Parameters parameters;
        for (const Entry& declared : layer.all("parameters")) {
            Entry defaults = declared.map("", { declared });
            // The written default is replaced by a given value or, failing that, by the parameter
            // of the same name from a layer above. Thus a base that declares "title" receives it
            // from a scene that declares it too, without a `with`.
            if (const Entry* value = given.find(declared.key))
                defaults.children.front() = *value;
            else if (above.contains(declared.key))
                defaults.children.front() = above.at(declared.key);
            else
                fillIn(defaults, parameters, source.dropped);
            parameters[declared.key] = defaults.member(declared.key);
            given.remove(declared.key);
        }
        return parameters;
    }

    void layOver(const Entry& layer)
    {
        Entry& scene = source.entries;
        // These are replaced as a whole by the upper layer; nothing of the base's value is left.
        for (const char* key : { "size", "class", "outlets", "scrolls" }) {
            if (const Entry* own = layer.find(key))
                scene.member(key) = *own;
        }
        std::vector<Entry>& tables = scene.member("texts").children;
        // Put in front, so that the tables of an upper layer are searched before those of its
        // base.
        tables.insert(tables.begin(), layer.all("texts").begin(), layer.all("texts").end());
        overwrite(scene.member("variables"), layer.all("variables"));
        append(scene.member("anchors"), layer.all("anchors"));

        // Dropping and changing come before adding, so both see the nodes of the layers below and
        // not those that this layer brings.
        for (const Entry& name : layer.all("drop"))
            drop(name);
        for (const Entry& keys : layer.all("change"))
            change(keys);
        addNodes(layer.all("nodes"));
        for (const Entry& timeline : layer.all("timelines"))
            addTimeline(timeline);
        for (const Entry& function : layer.all("does"))
            addFunction(function);
        for (const Entry& sample : layer.all("samples"))
            mergeSample(scene.member("samples").member(sample.key), sample);
    }

    Entry& nodeNamed(const Entry& entry, const std::string& name)
    {
        Entry* node = findNode(source.entries, [&](const Entry& candidate) { return candidate.key == name; });
        if (!node)
            entry.fail("the base has no node " + name);
        return *node;
    }

    void drop(const Entry& name)
    {
        // The node may be gone already, by a condition or an earlier layer. Without this,
        // `nodeNamed` would fail for it.
        if (source.dropped.contains(name.value))
            return;
        // Noted before it is removed, as the names of the nodes inside are read from the node
        // itself.
        noteDropped(nodeNamed(name, name.value), source.dropped);
        removeNode(source.entries, name.value);
    }

    // A key without a value is removed. Nodes and a piece's parameters are added to those that are there.
    void change(const Entry& keys)
    {
        if (source.dropped.contains(keys.key))
            return;
        Entry& node = nodeNamed(keys, keys.key);
        for (const Entry& key : keys.children) {
            if (key.isEmpty())
                node.remove(key.key);
            else if (key.key == "nodes" || key.key == "with")
                overwrite(node.member(key.key), key.children);
            else
                node.member(key.key) = key;
        }
    }

    // A layer that marks a node with "holds: scene" takes that part over from its base.
    void addNodes(std::span<const Entry> nodes)
    {
        auto holdsScene = [](const Entry& node) { return node.text("holds") == "scene"; };
        const Entry* marked = findNode(source.entries, holdsScene);
        // The name is copied because adding nodes can move the lists that `marked` points into.
        const std::string slot = marked ? marked->key : "";
        for (Entry node : nodes) {
            // A node's own "in" goes before the marked node. If both are missing the value is
            // empty and the node lands at the top of the scene.
            const Entry in = node.find("in") ? *node.find("in") : node.scalar("in", slot);
            node.remove("in");
            // `findNode` tests the nodes inside a holder, so the node is wrapped in one to be
            // tested itself. If the base's "body" is marked and the layer adds "frame" with the
            // mark, "body" loses it and "frame" is put into "body". Later nodes of this layer
            // still go to "body", those of the next layer to "frame".
            if (Entry own = node.map("", { node.map("nodes", { node }) }); !slot.empty() && findNode(own, holdsScene))
                nodeNamed(node, slot).remove("holds");
            (in.value.empty() ? source.entries : nodeNamed(in, in.value)).member("nodes").children.push_back(std::move(node));
        }
    }

    void addTimeline(const Entry& timeline)
    {
        // A key such as "in,out" gives the same members to both timelines.
        for (const std::string& name : splitOutside(timeline.key, ',')) {
            Entry& merged = source.entries.member("timelines").member(name);
            for (const Entry& member : timeline.children) {
                // A member without a value that exists already is merged key by key. One with a
                // value, or a new one, is set whole.
                if (member.value.empty() && merged.find(member.key))
                    overwrite(merged.member(member.key), member.children);
                else
                    merged.member(member.key) = member;
            }
        }
    }

    void addFunction(const Entry& function)
    {
        if (!function.isList && !function.children.empty())
            function.fail("the steps of " + function.key + " are a list: each begins with \"- \"");
        const std::span<const Entry> own = function.items();
        // Either word anywhere in the list means that the layer decides itself where the inherited
        // steps go. Otherwise they come first and its own follow.
        const bool placesBase
            = std::ranges::any_of(own, [](const Entry& step) { return step.value == "base" || step.value == "no base"; });
        for (const std::string& name : splitOutside(function.key, ',')) {
            Entry& merged = source.entries.member("does").member(name);
            // A copy, since `merged` is overwritten next and the steps may be added back below.
            // With x inherited, the steps "a, base, b" give a, x, b, while "no base, a" gives just
            // a.
            const std::vector<Entry> inherited = merged.children;
            merged = function.list(name, placesBase ? std::vector<Entry>() : inherited);
            for (const Entry& step : own) {
                if (step.value == "base")
                    append(merged, inherited);
                else if (step.value != "no base")
                    merged.children.push_back(step.renamed(""));
            }
        }
    }

    const Lookup& lookup;
    SceneSource source;
};

}

SceneSource composeScene(const Lookup& lookup, const Entry& written, const Entry& variant)
{
    return Composer(lookup).compose(written, variant);
}

// `after` and `blank` are replaced, `set`, `outlets` and `write` are merged by key with the
// addition winning, and the other lists grow at the end. Laying "hp: 1" and run b over "hp: 3" and
// run a leaves hp at 1 and runs a, then b.
void mergeSample(Entry& sample, const Entry& addition)
{
    addition.allowOnly("set run play press tells outlets write after blank");
    sample.file = addition.file;
    sample.line = addition.line;
    for (const Entry& member : addition.children) {
        if (member.key == "after" || member.key == "blank")
            sample.member(member.key) = member;
        else if (member.key == "set" || member.key == "outlets" || member.key == "write")
            overwrite(sample.member(member.key), member.children);
        else
            append(sample.member(member.key), member.items());
    }
}

}
