// Skeletons: skeletons/NAME.yaml gives NAME.skel and NAME.atlas, and NAME.rb with the animations that are to be baked.
//
//   pictures:    the folder in pictures/ whose sheet it shares
//   bones:       {bone: {on: parent, at: 0 10, turn: 90, scale: 1 1}}
//   vessels:     {vessel: {on: bone, surface: bone, stretch: bone, spout: bone, depth: 8, outline: [[x, y, radius], ...]}}
//   slots:       from the back to the front, what each shows:
//                {on: bone, picture: P, at: 0 10, turn: 90, scale: 1 1}     a picture, placed by its middle
//                {picture: P, from: bone, to: bone}                         one that reaches from a bone up to another
//                {picture: P, in: vessel, levels: 10 100}                   liquid between two levels
//                and further: hidden: yes, alpha: 0.5, blend: additive
//   skins:       {skin: {slot: picture}}: other pictures for some slots, in the same places
//   animations:  {animation: {frames: 16, bone or slot: {y: {0: 500 in, 3: 10}}}}
//                Thirty frames are a second. Bones have x, y, turn, scaleX, scaleY; slots have r, g, b, alpha, show.
//   bake:        [animation, ...], fifteen frames a second
#include "content/tool/builders.h"
#include "content/tool/pictures/catalogue.h"
#include "content/tool/pictures/sheet.h"
#include "content/tool/style.h"

#include "platform/base/json.h"
#include "platform/skeleton/spine4.h"
#include "src/kiv_core/text.h"
#include "src/spine_bake/bake_recorder.h"
#include "src/spine_bake/kiv_bake_spine_io.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <mutex>
#include <sstream>

namespace content {

using json11::Json;
using kivcore::YamlNode;
using vestra::Vec2;

namespace {

// Translates one YAML file into the JSON of a skeleton. The sheet is held by reference and must
// outlive this object. Bones and slots note their names while they are read, and later sections
// are checked against these lists.
class Source {
public:
    Source(const Path& file, const Sheet& sheet) : file(file), sheet(sheet), tree(readYaml(file)) { }

    // The order of the sections matters. Slots without a bone take the first one read, skins look
    // for their slots, and animations tell bones from slots by name, so bones and slots must come
    // before those that use them.
    Json skeleton()
    {
        Json::array bones, vessels, slots, animations;
        for (const YamlNode& bone : members("bones"))
            bones.push_back(boneOf(bone));
        for (const YamlNode& vessel : members("vessels"))
            vessels.push_back(vesselOf(vessel));
        Json::object attachments;
        for (const YamlNode& slot : members("slots")) {
            slots.push_back(slotOf(slot));
            // The attachment bears the name of its slot, not of its picture. A slot without a
            // picture passes itself instead, so that the error has a line to name.
            attachments[slot.key()]
                = Json::object { { slot.key(), attachmentOf(slot, slot.find("picture") ? slot.find("picture") : slot) } };
        }
        // The default skin holds the pictures given at the slots themselves and goes before the
        // skins of the file.
        Json::array skins { Json::object { { "name", "default" }, { "attachments", attachments } } };
        for (const YamlNode& skin : members("skins"))
            skins.push_back(skinOf(skin));
        for (const YamlNode& animation : members("animations"))
            animations.push_back(animationOf(animation));
        return Json::object { { "bones", bones }, { "vessels", vessels }, { "slots", slots }, { "skins", skins },
            { "animations", animations } };
    }

    // Empty when the key is missing, but skeletons has by then refused a file whose folder has no
    // drawings.
    std::string pictures() const { return text(tree.root, "pictures"); }

    std::vector<std::string> baked() const
    {
        std::vector<std::string> names;
        for (const YamlNode& name : members("bake"))
            names.push_back(name.value());
        return names;
    }

private:
    // Callers count on this not returning: attachmentOf, for one, uses the picture it looked for
    // straight after the check.
    [[noreturn]] void fail(const YamlNode& node, const std::string& message) const
    {
        throw ContentError(file, node.line(), message);
    }

    // A section that is left out counts as one without members, not as an error.
    std::vector<YamlNode> members(const std::string& key) const
    {
        std::vector<YamlNode> nodes;
        if (const YamlNode all = tree.root.find(key))
            nodes = membersOf(all);
        return nodes;
    }

    static std::vector<YamlNode> membersOf(const YamlNode& node)
    {
        std::vector<YamlNode> nodes;
        for (size_t i = 0; i < node.size(); ++i)
            nodes.push_back(node[i]);
        return nodes;
    }

    // The whole text must be a number, so "12px" and an empty text are refused. from_chars ignores
    // the locale, and the point is the decimal sign on every machine.
    double number(const YamlNode& node, const std::string& text) const
    {
        double result = 0;
        const auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), result);
        if (fault != std::errc() || end != text.data() + text.size())
            fail(node, "\"" + text + "\" is no number");
        return result;
    }

    // "0 10", or one number for both.
    std::pair<double, double> pair(const YamlNode& owner, const char* key, double otherwise) const
    {
        const YamlNode node = owner.find(key);
        if (!node)
            return { otherwise, otherwise };
        // "2 3" gives 2 and 3, and "2" gives 2 and 2. A key that is there but has no value does
        // not fall back to the default: the empty word fails in number.
        std::istringstream words(node.value());
        std::string first, second;
        words >> first >> second;
        return { number(node, first), number(node, second.empty() ? first : second) };
    }

    std::string text(const YamlNode& owner, const char* key) const
    {
        const YamlNode node = owner.find(key);
        return node ? node.value() : std::string();
    }

    // Place, turn and scale, which bones and pictures have alike.
    Json::object placeOf(const YamlNode& node) const
    {
        // What is left out changes nothing: place 0, scale 1, turn 0. A single number counts for
        // both directions, so "at: 10" moves by 10 in x and in y.
        const auto [x, y] = pair(node, "at", 0);
        const auto [scaleX, scaleY] = pair(node, "scale", 1);
        return { { "x", x }, { "y", y }, { "scaleX", scaleX }, { "scaleY", scaleY },
            { "rotation", pair(node, "turn", 0).first } };
    }

    Json boneOf(const YamlNode& node)
    {
        Json::object bone = placeOf(node);
        bone["name"] = node.key();
        if (node.find("on"))
            bone["parent"] = text(node, "on");
        // Kept in the order of the file, because slotOf takes the first bone when a slot names
        // none.
        bones.push_back(node.key());
        return bone;
    }

    Json vesselOf(const YamlNode& node) const
    {
        Json::object vessel { { "name", node.key() }, { "bone", text(node, "on") }, { "surface", text(node, "surface") },
            { "depth", pair(node, "depth", 0).first }, { "outline", outlineOf(node) } };
        // These two are left out of the JSON when the file does not give them, whereas a missing
        // surface is written as an empty name.
        for (const char* bone : { "stretch", "spout" }) {
            if (node.find(bone))
                vessel[bone] = text(node, bone);
        }
        return vessel;
    }

    // Corners with a radius become rows of points.
    Json outlineOf(const YamlNode& vessel) const
    {
        struct Corner {
            Vec2 place;
            float radius;
        };
        std::vector<Corner> corners;
        if (const YamlNode outline = vessel.find("outline")) {
            for (const YamlNode& node : membersOf(outline)) {
                std::vector<float> numbers;
                for (const YamlNode& part : membersOf(node))
                    numbers.push_back(static_cast<float>(number(part, part.value())));
                // A corner given as [x, y] gets the radius 0 and stays sharp. Numbers after the
                // third are dropped.
                numbers.resize(3);
                corners.push_back({ { numbers[0], numbers[1] }, numbers[2] });
            }
        }
        Json::array points;
        auto add = [&](Vec2 point) {
            // Points are rounded to tenths: 12.34 becomes 12.3.
            points.push_back(Json::array { std::round(point.x * 10) / 10, std::round(point.y * 10) / 10 });
        };
        for (size_t i = 0; i < corners.size(); ++i) {
            const auto [corner, radius] = corners[i];
            if (radius <= 0) {
                add(corner);
                continue;
            }
            // Unit vectors from the corner to its two neighbours. The remainder closes the
            // outline, and the size is added first because i - 1 would wrap around at the first
            // corner.
            const Vec2 back = (corners[(i + corners.size() - 1) % corners.size()].place - corner).normalized();
            const Vec2 ahead = (corners[(i + 1) % corners.size()].place - corner).normalized();
            const float half = std::acos(back.dot(ahead)) / 2;
            // The center of the arc lies on the line that halves the angle, where a circle of this
            // radius touches both sides. At a right angle with radius 10, half is 45 degrees: the
            // center is 14.1 from the corner and the touching points are 10 from it.
            const Vec2 center = corner + (back + ahead).normalized() * (radius / std::sin(half));
            const Vec2 start = corner + back * (radius / std::tan(half)) - center;
            // The arc turns by 180 degrees less the angle of the corner, and the cross product
            // tells which way. With back (1, 0) and ahead (0, 1) it is 1, so the arc runs from -90
            // to -180 degrees around the center.
            const float sweep = (back.x * ahead.y - back.y * ahead.x > 0 ? -1 : 1) * (3.14159265f - 2 * half);
            constexpr int steps = 9;
            // Both ends count, so nine steps give ten points, from one touching point to the
            // other. A right angle is turned in steps of 10 degrees.
            for (int step = 0; step <= steps; ++step) {
                const float turn = sweep * static_cast<float>(step) / steps, cosine = std::cos(turn), sine = std::sin(turn);
                add(center + Vec2 { start.x * cosine - start.y * sine, start.x * sine + start.y * cosine });
            }
        }
        return points;
    }

    // --- Slots --------------------------------------------------------------------------------------------------------
    Json slotOf(const YamlNode& node)
    {
        // Noted for skinOf and animationOf, which accept only slots that are in this list.
        slots.push_back(node.key());
        // 0.5 gives 127.5, rounded to 128 and written as "80". The clamp keeps it to two digits,
        // so the nine characters and the closing zero just fill the buffer.
        const int alpha = static_cast<int>(std::lround(pair(node, "alpha", 1).first * 255));
        char color[10];
        std::snprintf(color, sizeof color, "#FFFFFF%02X", std::clamp(alpha, 0, 255));
        const std::string bone = text(node, "on");
        // Pictures in a vessel or between bones need no "on", and the first bone stands in. A
        // hidden slot starts with an empty attachment, but skeleton still stores its picture under
        // the slot's name, so an animation can show it.
        return Json::object { { "name", node.key() }, { "bone", bone.empty() ? bones.at(0) : bone }, { "color", color },
            { "blend", text(node, "blend") }, { "attachment", text(node, "hidden") == "yes" ? "" : node.key() } };
    }

    Json skinOf(const YamlNode& skin) const
    {
        Json::object attachments;
        for (const YamlNode& picture : membersOf(skin)) {
            const std::string& slot = picture.key();
            if (!std::ranges::count(slots, slot))
                fail(picture, "there is no slot \"" + slot + "\"");
            // The place comes from the slot and only the picture from the skin. Since the
            // attachment has the same name as in the default skin, animations that show it work
            // for both.
            attachments[slot] = Json::object { { slot, attachmentOf(tree.root.find("slots").find(slot), picture) } };
        }
        return Json::object { { "name", skin.key() }, { "attachments", attachments } };
    }

    // The first node gives the place and the kind, the second the picture. With "in" it is liquid
    // in a vessel, with "from" a strip between two bones, and otherwise a plain picture. If both
    // keys are there, "in" wins.
    Json attachmentOf(const YamlNode& node, const YamlNode& pictureName) const
    {
        const std::string name = pictureName.value();
        const auto picture = std::find_if(
            sheet.pictures.begin(), sheet.pictures.end(), [&](const SheetPicture& known) { return known.name == name; });
        if (picture == sheet.pictures.end())
            fail(pictureName, "there is no picture \"" + name + "\"");

        Json::object attachment = placeOf(node);
        attachment["region"] = name;
        if (node.find("in")) {
            const auto [from, to] = pair(node, "levels", 0);
            attachment["vessel"] = text(node, "in");
            attachment["from"] = from;
            attachment["to"] = to;
        } else if (node.find("from")) {
            // Its round ends keep their shape.
            const double half = picture->width / 2.0, end = half / picture->height;
            // Four rows of points from top to bottom, two held by the upper bone and two by the
            // lower. A picture of 20 x 100 has half = 10 and end = 0.1, so the rows cut it at 0,
            // 0.1, 0.9 and 1. The end pieces stay 10 high, and only the middle stretches when the
            // bones move apart.
            Json::array points, uvs, triangles;
            const std::string low = text(node, "from"), high = text(node, "to");
            for (auto [bone, y, v] :
                { std::tuple(high, 0.0, 0.0), { high, -half, end }, { low, half, 1 - end }, { low, 0.0, 1.0 } }) {
                // The left point comes before the right one, so each row takes two consecutive
                // indices. The triangles below depend on that.
                for (int side : { 0, 1 }) {
                    points.push_back(Json::array { bone, side ? half : -half, y, 1 });
                    uvs.push_back(Json::array { side, v });
                }
            }
            // The rows begin at points 0, 2 and 4 of the three strips. Each strip is two
            // triangles: the first has 0 1 3 and 3 2 0, the next 2 3 5 and 5 4 2.
            for (int row = 0; row < 6; row += 2) {
                for (int corner : { 0, 1, 3, 3, 2, 0 })
                    triangles.push_back(row + corner);
            }
            attachment["points"] = points;
            attachment["uvs"] = uvs;
            attachment["triangles"] = triangles;
            attachment["hangs"] = Json::array { high, low };
        }
        return attachment;
    }

    // --- Animations ---------------------------------------------------------------------------------------------------
    Json animationOf(const YamlNode& node) const
    {
        // "frames" and "events" are keys of the animation itself, so a bone or slot of that name
        // cannot be moved here. Bones are looked up first and win a name that a slot has too.
        // Without "events" the entry stays null.
        Json::object bonesMoved, slotsChanged;
        Json events;
        for (const YamlNode& part : membersOf(node)) {
            const std::string& name = part.key();
            if (name == "frames")
                continue;
            if (name == "events")
                events = keysOf(part, true);
            else if (std::find(bones.begin(), bones.end(), name) != bones.end())
                bonesMoved[name] = channelsOf(part);
            else if (std::find(slots.begin(), slots.end(), name) != slots.end())
                slotsChanged[name] = channelsOf(part);
            else
                fail(part, "neither a bone nor a slot: \"" + name + "\"");
        }
        // Frames become seconds: 16 frames last 16 / 30, about 0.53 seconds. Without "frames" the
        // duration is 0.
        return Json::object { { "name", node.key() }, { "duration", pair(node, "frames", 0).first / framesPerSecond },
            { "bones", bonesMoved }, { "slots", slotsChanged }, { "events", events } };
    }

    Json channelsOf(const YamlNode& node) const
    {
        // From the names in the YAML file to those in the JSON. Bones and slots share this table,
        // and a key outside it is an error at its own line.
        static const std::map<std::string, std::string> properties { { "x", "x" }, { "y", "y" }, { "turn", "rotation" },
            { "scaleX", "scaleX" }, { "scaleY", "scaleY" }, { "r", "r" }, { "g", "g" }, { "b", "b" }, { "alpha", "a" },
            { "show", "attachment" } };
        Json::object channels;
        for (const YamlNode& channel : membersOf(node)) {
            const auto property = properties.find(channel.key());
            if (property == properties.end())
                fail(channel, "no such property: \"" + channel.key() + "\"");
            // The values of "show" are names of attachments, so they must not be read as numbers.
            channels[property->second] = keysOf(channel, channel.key() == "show");
        }
        return channels;
    }

    // {0: 500 in, 3: 10}: a value by its frame, and how it goes on to the next one.
    Json keysOf(const YamlNode& node, bool areNames) const
    {
        Json::array keys;
        for (const YamlNode& key : membersOf(node)) {
            const double time = number(key, key.key()) / framesPerSecond;
            std::istringstream words(key.value());
            std::string value, ease;
            words >> value >> ease;
            // "3: 10 in" becomes [0.1, 10, "in"], and without a second word the last part is
            // empty. For names, "none" becomes the empty name, the same that slotOf gives a hidden
            // slot, and a second word is ignored.
            keys.push_back(
                areNames ? Json::array { time, value == "none" ? "" : value } : Json::array { time, number(key, value), ease });
        }
        return keys;
    }

    static constexpr double framesPerSecond = 30;
    Path file;
    const Sheet& sheet;
    kivcore::YamlTree tree;
    std::vector<std::string> bones, slots; // read so far
};

// Describes the page to the skeleton: where each trimmed picture lies, how large it was before
// trimming and how far its middle has moved. Drawings that share a source get regions with the
// same place.
Json atlasOf(const Sheet& sheet, const std::string& page)
{
    Json::array regions;
    for (const SheetPicture& picture : sheet.pictures) {
        regions.push_back(Json::object { { "name", picture.name }, { "x", picture.place.x }, { "y", picture.place.y },
            { "width", picture.place.width }, { "height", picture.place.height },
            { "offset", Json::array { picture.offsetX, picture.offsetY } },
            { "size", Json::array { picture.width, picture.height } } });
    }
    const Json size = Json::array { sheet.page.width, sheet.page.height };
    return Json::object { { "pages",
        Json::array { Json::object { { "name", page }, { "size", size }, { "regions", regions } } } } };
}

void bake(
    const std::string& name, const skeleton::DataPointer& data, const std::vector<std::string>& animations, const Path& file)
{
    static std::mutex mutex; // nodes belong to one thread at a time
    std::lock_guard lock(mutex);
    spine::KivBakeSpineIO::Animations baked;
    {
        const vestra::RefPtr<spine4::SkeletonAnimation> node = spine4::SkeletonAnimation::createWithData(data);
        for (const std::string& animation : animations)
            baked[animation] = bakeAnimation(*node, name, animation, 15);
        // Objects still waiting in the pool are let go here, while the lock is held, and the node
        // follows at the end of the block. Later, another thread might be at work on nodes.
        vestra::ReleasePool::getInstance().clear();
    }
    // Still under the lock, because all jobs share this one writer.
    spine::KivBakeSpineIO::getInstance()->write(std::filesystem::absolute(file), baked);
}

void buildSkeleton(const Path& file, const std::vector<Drawing>& drawings, const std::string& style, Package& package)
{
    const std::string name = file.stem().string();
    // Drawn for the places alone, and no page is saved here. drawSheet gives the same result for
    // the same drawings, so the places agree with the page that the job of the sheet saves.
    const Sheet sheet = drawSheet(drawings, style);
    Source source(file, sheet);
    const std::string atlas = atlasOf(sheet, source.pictures() + ".png").dumpCompact(), text = source.skeleton().dumpCompact();

    std::string error;
    // The finished text is parsed before anything is written, so a skeleton that cannot be loaded
    // leaves no files from this run. The parser sees JSON and knows no line of the YAML file,
    // hence the 0 below.
    const skeleton::DataPointer data = skeleton::SkeletonData::parse(text, skeleton::Atlas::parse(atlas, error), 1, error);
    if (!data)
        throw ContentError(file, 0, error);
    package.write(name + ".atlas", atlas);
    package.write(name + ".skel", text);

    const std::vector<std::string> baked = source.baked();
    // All names are checked before the first is baked, so a wrong one does not cost the time of
    // baking the others.
    for (const std::string& animation : baked) {
        if (!data->findAnimation(animation))
            throw ContentError(file, 0, "there is no animation \"" + animation + "\" to bake");
    }
    if (!baked.empty())
        bake(name, data, baked, package.place(name + ".rb"));
}

}

std::vector<Job> skeletons(const Content& content)
{
    const std::string style = styleSheet(content);
    const std::vector<Drawing> all = allDrawings(content);
    std::vector<Job> jobs;
    for (const Path& file : content.files("skeletons", ".yaml")) {
        // The file is read here only to find its drawings, which the recipe needs. The job reads
        // it again through Source when it runs.
        const kivcore::YamlTree tree = readYaml(file);
        const YamlNode folder = tree.root.find("pictures");
        std::vector<Drawing> drawings;
        // Keeps the order of allDrawings, as sheets does when it groups them. Another order could
        // place pictures of equal height differently, and the atlas would no longer match the
        // page.
        std::ranges::copy_if(all, std::back_inserter(drawings),
            [&](const Drawing& drawing) { return folder && drawing.sheet == folder.value() + ".plist"; });
        // Covers a missing key as well as a folder without drawings. It also keeps drawSheet from
        // getting an empty list.
        if (drawings.empty())
            throw ContentError(file, 0, "names no folder of pictures");
        // The job holds its own copies, since the list and the style end with this function.
        jobs.push_back({ "skeleton " + file.stem().string(), { file },
            [=](Package& package) { buildSkeleton(file, drawings, style, package); }, recipeOf(drawings, style) });
    }
    return jobs;
}

}
