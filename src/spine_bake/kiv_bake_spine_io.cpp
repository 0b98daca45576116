/*
 * Turns baked animations into one file and turns its messages back into models, with Protocol
 * Buffers as the format. `write` lays the animations one after another, then an index of name,
 * offset and size, and last eight bytes that tell where the index is. With that, one animation can
 * be found and parsed without the rest. The reading methods take messages that are already parsed
 * and fill a model, slot by slot. Writer and reader go through the same lists, so a new field has
 * to be added on both sides.
 */
#include "src/spine_bake/kiv_bake_spine_io.h"

#include "platform/engine/file/file_utils.h"
#include "src/spine_bake/spine_bake.pb.h"

#include <cmath>

using vestra::Vec2;
namespace Proto = KivSpineBakeProto;

namespace spine {

KivBakeSpineIO* KivBakeSpineIO::getInstance()
{
    static KivBakeSpineIO instance;
    return &instance;
}

// --- Writing ----------------------------------------------------------------------------------------------------------

static void writePoint(const Vec2& point, Proto::Vec2* message)
{
    message->set_x(point.x);
    message->set_y(point.y);
}

// Without animations no file is written, and one that is already there stays as it is. The models
// are used unchecked and must not be null.
void KivBakeSpineIO::write(const std::string& path, const Animations& animations)
{
    if (animations.empty())
        return;
    std::string bytes;
    Proto::BakeDataIndex index;
    for (const auto& [name, model] : animations) {
        Proto::KivAnimationBakeModel message;
        _writeAnimationBakeModel(*model, message);
        const std::string part = message.SerializeAsString();
        Proto::DataInfo& place = (*index.mutable_dataindex())[name];
        // The offset is the length before this part is added, so it must be taken first. Parts of
        // 100 and 40 bytes get offsets 0 and 100, and the index starts at 140.
        place.set_offset(static_cast<int64_t>(bytes.size()));
        place.set_size(static_cast<int64_t>(part.size()));
        bytes += part;
    }
    const auto offset = static_cast<uint32_t>(bytes.size());
    const std::string last = index.SerializeAsString();
    bytes += last;
    // Offset and size of the index, four bytes each with the lowest first, whatever the byte order
    // of the machine: 300 becomes 44, 1, 0, 0. Their fixed length lets a reader start from the end
    // of the file.
    for (uint32_t number : { offset, static_cast<uint32_t>(last.size()) }) {
        for (int shift = 0; shift < 32; shift += 8)
            bytes += static_cast<char>(number >> shift & 255);
    }
    vestra::FileUtils::getInstance()->writeStringToFile(bytes, path);
}

void KivBakeSpineIO::_writeAnimationBakeModel(const KivAnimationBakeModel& model, Proto::KivAnimationBakeModel& message)
{
    message.set_filename(model.getFileName());
    message.set_animatename(model.getAimationName());
    for (const auto& [name, points] : model.getBoneAttachs()) {
        // The entry is made even when there are no points, so the name is not lost.
        Proto::Vec2Array& list = (*message.mutable_boneattachs())[name];
        for (const Vec2& point : points)
            writePoint(point, list.add_points());
    }
    // The key is stored beside the slot's own index, and the reader files the slot under the same
    // key.
    for (const auto& [key, slot] : model.getSlotArr())
        _writeSlotBakeModel(*slot, (*message.mutable_slotarr())[key]);
    Proto::DrawOrderArray* orders = message.mutable_draworderarr();
    for (const std::vector<int>& order : model.getDrawOrderArr())
        orders->add_draworders()->mutable_draworder()->Add(order.begin(), order.end());
    for (const DrawOrderMD& change : model.getDrawOrderArrIndex()) {
        Proto::DrawOrderMD* entry = message.add_draworderarrindex();
        entry->set_frame(change.frame);
        entry->set_index(change.index);
    }
    for (const EventMD& event : model.getEventArr()) {
        Proto::EventMD* entry = message.add_eventarr();
        entry->set_frame(event.frame);
        for (const std::string& name : event.eventName)
            entry->add_eventname(name);
    }
    message.set_totalbakeframe(model.getTotalBakeFrame());
    message.set_maxxpos(model.getMaxXPos());
    message.set_maxypos(model.getMaxYPos());
    message.set_minxpos(model.getMinXPos());
    message.set_minypos(model.getMinYPos());
    writePoint(model.getLeftBottom(), message.mutable_leftbottompos());
    writePoint(model.getRightTopPos(), message.mutable_righttoppos());
    writePoint(model.getLeftBottomSubSizePos(), message.mutable_leftbottomsubsizepos());
    writePoint(model.getRightTopSubSizePos(), message.mutable_righttopsubsizepos());
    // This is the model's present rate, so a speed set by playing before the write is stored as
    // well.
    message.set_currentframerate(model.getCurrentFrameRate());
    message.set_lastdrawovertime(model.getLastDrawOverTime());
}

// Each list is stored in its own order and at its own length. An empty set of positions,
// coordinates or indices still gets an entry, so the sets after it keep their numbers.
void KivBakeSpineIO::_writeSlotBakeModel(const KivSlotBakeModel& slot, Proto::KivSlotBakeModel& message)
{
    message.set_slotname(slot.getSlotName());
    message.set_slottexname(slot.getSlotTexName());
    message.set_slotindex(slot.getSlotIndex());
    Proto::PosArray* positions = message.mutable_posarray();
    for (const BakePositions& set : slot.getPosArray()) {
        auto* list = positions->add_bakeposarray();
        // The message has one kind of point, made of floats. Whole numbers of 16 bits pass through
        // a float unchanged, so nothing is lost on the way.
        for (const BAKE_POS_INT& point : set)
            writePoint({ static_cast<float>(point.x), static_cast<float>(point.y) }, list->add_pos());
    }
    for (const vestra::BlendFunc& blend : slot.getBlendFuncArray()) {
        Proto::BlendFunc* entry = message.add_blendfuncarray();
        entry->set_src(blend.src);
        entry->set_dst(blend.dst);
    }
    for (const vestra::Color3B& color : slot.getColorArray()) {
        Proto::Color3B* entry = message.add_colorarray();
        entry->set_r(color.r);
        entry->set_g(color.g);
        entry->set_b(color.b);
    }
    // Alpha has a list of its own, apart from the colours, as in the slot.
    for (uint8_t alpha : slot.getAlphaArray())
        message.add_alphaarray(alpha);
    Proto::UVArray* coordinates = message.mutable_uvarray();
    for (const BakeTexCoords& set : slot.getUvArray()) {
        auto* list = coordinates->add_texarray();
        for (const vestra::Tex2F& place : set) {
            Proto::Tex2F* entry = list->add_tex();
            entry->set_u(place.u);
            entry->set_v(place.v);
        }
    }
    Proto::IndicesArray* indices = message.mutable_indicesarray();
    for (const BakeIndices& list : slot.getIndicesArray())
        indices->add_indicesarr()->mutable_indices()->Add(list.begin(), list.end());
    for (uint8_t changes : slot.getFrameChangeArr())
        message.add_framechangearr(changes);
    message.set_maxxpos(slot.getMaxXPos());
    message.set_maxypos(slot.getMaxYPos());
    message.set_minxpos(slot.getMinXPos());
    message.set_minypos(slot.getMinYPos());
    for (const auto& texture : slot.getTextureArray()) {
        // Only the file name is kept: "ui/hero.png" becomes "hero.png", and a path without a slash
        // stays whole, since npos plus 1 is 0. A missing texture gives an empty name, so the names
        // still match the textures by position.
        const std::string path = texture ? texture->getPath() : std::string();
        message.add_texfilenamearr(path.substr(path.rfind('/') + 1));
    }
}

// --- Reading ----------------------------------------------------------------------------------------------------------

// Numbers beyond the width lose their upper bits, as those that were written.
static int16_t narrow(float value)
{
    // Goes through int, because converting a float that does not fit the target type is undefined.
    // The limit is the largest float below 2 to the power of 31; values from there on, and NaN,
    // become 0. 12.7 is cut to 12, and 40000 turns into -25536.
    return std::abs(value) < 2147483520 ? static_cast<int16_t>(static_cast<int>(value)) : int16_t(0);
}

// Each list is built in full and then handed to the model in one call.
void KivBakeSpineIO::readAnimationBakeModel(const Proto::KivAnimationBakeModel& message, KivAnimationBakeModel& model)
{
    model.setFileName(message.filename());
    model.setAimationName(message.animatename());
    KivAnimationBakeModel::Points points;
    for (const auto& [name, list] : message.boneattachs()) {
        std::vector<Vec2>& places = points[name];
        for (const Proto::Vec2& point : list.points())
            places.push_back({ point.x(), point.y() });
    }
    model.setBoneAttachs(points);
    model.setTotalBakeFrame(message.totalbakeframe());

    KivAnimationBakeModel::Slots slots;
    for (const auto& [key, entry] : message.slotarr()) {
        // The name and index given here are set once more by `_readSlotBakeModel`, from the same
        // message.
        auto slot = std::make_shared<KivSlotBakeModel>(entry.slotname(), entry.slotindex());
        _readSlotBakeModel(entry, *slot);
        slots.emplace(key, std::move(slot));
    }
    model.setSlotArr(slots);

    KivAnimationBakeModel::Orders orders;
    // The orders keep their sequence, as the writer stored them.
    for (const auto& order : message.draworderarr().draworders())
        orders.emplace_back(order.draworder().begin(), order.draworder().end());
    model.setDrawOrderArr(orders);
    std::vector<DrawOrderMD> changes;
    for (const Proto::DrawOrderMD& change : message.draworderarrindex())
        changes.push_back({ change.frame(), change.index() });
    model.setDrawOrderArrIndex(changes);
    std::vector<EventMD> events;
    // One entry holds all the event names of its frame.
    for (const Proto::EventMD& event : message.eventarr())
        events.push_back({ event.frame(), { event.eventname().begin(), event.eventname().end() } });
    model.setEventArr(events);
    model.setCurrentFrameRate(message.currentframerate());
    model.setLastDrawOverTime(message.lastdrawovertime());
}

// The slot must be new: the lists are filled by adding, so reading into a used slot would put the
// new entries behind the old ones.
void KivBakeSpineIO::_readSlotBakeModel(const Proto::KivSlotBakeModel& message, KivSlotBakeModel& slot)
{
    slot.setSlotName(message.slotname());
    slot.setSlotTexName(message.slottexname());
    slot.setSlotIndex(message.slotindex());
    for (const auto& set : message.posarray().bakeposarray()) {
        BakePositions places;
        places.reserve(set.pos_size());
        // The floats become 16-bit whole numbers again, as the slot stores them.
        for (const Proto::Vec2& point : set.pos())
            places.push_back({ narrow(point.x()), narrow(point.y()) });
        slot.addPosArray(std::move(places));
    }
    for (const Proto::BlendFunc& blend : message.blendfuncarray())
        slot.addBlendFuncToArray({ blend.src(), blend.dst() });
    for (const Proto::Color3B& color : message.colorarray()) {
        // The format has no number type of one byte, so the parts arrive wider and only their
        // lowest 8 bits are kept: 300 would become 44.
        slot.addColorToArray(
            { static_cast<uint8_t>(color.r()), static_cast<uint8_t>(color.g()), static_cast<uint8_t>(color.b()) });
    }
    for (uint32_t alpha : message.alphaarray())
        slot.addAlphaToArray(static_cast<uint8_t>(alpha));
    for (const auto& set : message.uvarray().texarray()) {
        BakeTexCoords coordinates;
        coordinates.reserve(set.tex_size());
        for (const Proto::Tex2F& place : set.tex())
            coordinates.push_back({ place.u(), place.v() });
        slot.addUvArray(std::move(coordinates));
    }
    for (const auto& list : message.indicesarray().indicesarr())
        slot.addIndicesArray({ list.indices().begin(), list.indices().end() });
    for (uint32_t changes : message.framechangearr())
        slot.addFrameChangeToArr(static_cast<uint8_t>(changes));
    slot.setMaxXPos(message.maxxpos());
    slot.setMaxYPos(message.maxypos());
    slot.setMinXPos(message.minxpos());
    slot.setMinYPos(message.minypos());
    // Comes last, when all the lists and bounds above are in place.
    slot.initBakeFrameInfos();
}

}
