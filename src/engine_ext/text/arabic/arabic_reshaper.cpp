/*
 * Gives Arabic letters the shape that their joins with their neighbours ask for, and puts
 * ligatures in place of some runs of letters. reshape walks the code points once, setting marks
 * aside by position and choosing a form for each letter, which it corrects when the next letter
 * joins. joinLigatures then overwrites matched runs in the same list, and a last pass writes the
 * code points and puts the marks back. Marks and matches refer to places in that list, so no entry
 * may be inserted or removed before the last pass is done.
 */
#include "src/engine_ext/text/arabic/arabic_reshaper.h"

#include "platform/base/unicode.h"
#include "platform/engine/text/bidi.h"
#include "src/engine_ext/text/arabic/arabic_letters.h"

#include <algorithm>
#include <map>

std::u32string utf8_to_wstring(const std::string& text) { return os::toCodePoints(text); }
std::string wstring_to_utf8(const std::u32string& text) { return os::toUtf8(text); }

// --- Options -------------------------------------------------------------------------------------------------------

static constexpr std::pair<const char*, bool> options[] = {
    { "delete_harakat", false },
    { "shift_harakat_position", true },
    { "delete_tatweel", false },
    { "support_zwj", true },
    { "use_unshaped_instead_of_isolated", false },
    { "support_ligatures", true },
};

static constexpr const char* usedLigatures[] = {
    "ARABIC LIGATURE ALLAH",
    "ARABIC LIGATURE LAM WITH ALEF",
    "ARABIC LIGATURE LAM WITH ALEF WITH HAMZA ABOVE",
    "ARABIC LIGATURE LAM WITH ALEF WITH HAMZA BELOW",
    "ARABIC LIGATURE LAM WITH ALEF WITH MADDA ABOVE",
};

const std::unordered_map<std::string, bool>& CReshaperConfig::autoConfig()
{
    // Built on the first call and kept. The order matters: every known ligature is switched off
    // first, then the few in use are switched on.
    static const auto config = [] {
        std::unordered_map<std::string, bool> all(std::begin(options), std::end(options));
        for (const Ligature& ligature : CArabicLigatures::getAll())
            all[ligature.name] = false;
        all["ARABIC LIGATURE SHADDA WITH SUPERSCRIPT ALEF ISOLATED FORM"] = false;
        for (const char* name : usedLigatures)
            all[name] = true;
        return all;
    }();
    return config;
}

// The name must be in the table, since at() throws for an unknown one.
static bool option(const std::string& name) { return CReshaperConfig::autoConfig().at(name); }

// --- Shapes --------------------------------------------------------------------------------------------------------

static constexpr char32_t tatweel = 0x0640, joiner = 0x200D;

// ISOLATED to FINAL, 0 to 3, are indexes into the arrays of four shapes. The other two mean that
// the code is written as it is, and must not be used as an index.
enum Form { NOT_SUPPORTED = -1, ISOLATED, INITIAL, MEDIAL, FINAL, UNSHAPED = 255 };

struct CArabicReshaper::Letter {
    char32_t code = 0; // 0: a ligature has taken it in
    int form = NOT_SUPPORTED;
};

// Marks above and below letters.
static bool isHarakat(char32_t code)
{
    static constexpr std::pair<char32_t, char32_t> ranges[] = { { 0x0610, 0x061A }, { 0x064B, 0x065F }, { 0x0670, 0x0670 },
        { 0x06D6, 0x06DC }, { 0x06DF, 0x06E8 }, { 0x06EA, 0x06ED }, { 0x08D4, 0x08FF } };
    return std::any_of(
        std::begin(ranges), std::end(ranges), [&](auto range) { return code >= range.first && code <= range.second; });
}

CArabicReshaper::CArabicReshaper()
{
    const auto& config = CReshaperConfig::autoConfig();
    for (const Ligature& ligature : CArabicLigatures::getAll()) {
        // Keeps pointers into the shared list, not copies. The position in this vector is the
        // group number that longestMatch returns.
        if (auto found = config.find(ligature.name); found != config.end() && found->second)
            ligatures.push_back(&ligature);
    }
}

const std::array<char32_t, 4>& CArabicReshaper::_getLigatureFormsFromReGroupIndex(int index) const
{
    static constexpr std::array<char32_t, 4> none {};
    return index >= 0 && index < static_cast<int>(ligatures.size()) ? ligatures[index]->forms : none;
}

std::string CArabicReshaper::reshape(const std::string& text) const
{
    const auto& table = LETTERS_ARABIC;
    const bool deleteHarakat = option("delete_harakat"), shiftHarakat = option("shift_harakat_position");
    const bool deleteTatweel = option("delete_tatweel"), supportJoiner = option("support_zwj");
    const int isolated = option("use_unshaped_instead_of_isolated") ? UNSHAPED : ISOLATED;

    std::vector<Letter> letters;
    std::map<int, std::u32string> harakat; // by the place of the letter they are written behind
    std::u32string plain; // what ligatures are looked for in, and where each of its characters stands in `letters`
    std::vector<size_t> places;

    for (char32_t code : utf8_to_wstring(text)) {
        if (isHarakat(code)) {
            // With three letters read, a shifted mark gets place 3 - 2 = 1 and is written behind
            // the second letter, so before the third, which it followed in the text. Unshifted it
            // gets place 2. Shifted marks are inserted at the front, so several on one letter come
            // out in reverse.
            std::u32string& marks = harakat[static_cast<int>(letters.size()) - (shiftHarakat ? 2 : 1)];
            marks.insert(shiftHarakat ? marks.begin() : marks.end(), code);
            continue;
        }
        if ((code == tatweel && deleteTatweel) || (code == joiner && !supportJoiner))
            continue;

        Letter* last = letters.empty() ? nullptr : &letters.back();
        // A join needs both sides: this letter must join backwards and the last one forwards. A
        // last letter that is already FINAL is joined on its other side, so it must also be able
        // to join on both.
        bool joins = last && table.contains(code) && last->form != NOT_SUPPORTED
            && CArabicLetters::isConnectsWithLetterBefore(code, table)
            && CArabicLetters::isConnectsWithLetterAfter(last->code, table)
            && (last->form != FINAL || CArabicLetters::isConnectsWithLettersBeforeAndAfter(last->code, table));
        // A letter's form is settled only when its successor is known. Three letters that join on
        // both sides go from isolated, to INITIAL FINAL, to INITIAL MEDIAL FINAL.
        if (joins)
            last->form = last->form == isolated ? INITIAL : MEDIAL;
        if (supportJoiner && last && last->code == joiner)
            letters.pop_back(); // it has done its work
        letters.push_back({ code, !table.contains(code) ? NOT_SUPPORTED : joins ? FINAL : isolated });
        // The joiner stays in this text even after it has left the list, so a ligature of plain
        // letters does not match across it.
        plain += code;
        places.push_back(letters.size() - 1);
    }
    if (supportJoiner && !letters.empty() && letters.back().code == joiner)
        letters.pop_back();

    // Waits for the whole text, because a ligature's shape depends on the final forms of its first
    // and last letters.
    if (option("support_ligatures"))
        joinLigatures(letters, plain, places);

    std::u32string result;
    auto addMarks = [&](int place) {
        if (auto marks = harakat.find(place); marks != harakat.end() && !deleteHarakat)
            result += marks->second;
    };
    // Place -1 is for marks that come out before the first letter.
    addMarks(-1);
    for (size_t i = 0; i < letters.size(); i++) {
        const auto& [code, form] = letters[i];
        if (code != 0)
            result += form == NOT_SUPPORTED || form == UNSHAPED ? code : table.at(code)[form];
        // Also done for letters that a ligature has taken in, so their marks are not lost but
        // follow the ligature.
        addMarks(static_cast<int>(i));
    }
    return wstring_to_utf8(result);
}

void CArabicReshaper::joinLigatures(
    std::vector<Letter>& letters, const std::u32string& text, const std::vector<size_t>& places) const
{
    for (size_t i = 0; i < text.size();) {
        Match match = longestMatch(std::u32string_view(text).substr(i));
        if (match.group < 0) {
            i++;
            continue;
        }
        size_t first = places[i], last = places[i + match.length - 1];
        bool open = letters[first].form == ISOLATED || letters[first].form == UNSHAPED || letters[first].form == INITIAL;
        bool closed = letters[last].form == ISOLATED || letters[last].form == UNSHAPED || letters[last].form == FINAL;
        // The ligature joins outwards as its two ends do. An INITIAL and a FINAL letter give
        // ISOLATED; if the first is MEDIAL because a letter before it joins, the result is FINAL.
        Form form = open ? (closed ? ISOLATED : INITIAL) : (closed ? FINAL : MEDIAL);
        // A ligature without this shape is skipped, and its letters stay separate.
        if (char32_t joined = _getLigatureFormsFromReGroupIndex(match.group)[form]) {
            // The entries are emptied rather than erased, which keeps the places of marks and
            // later letters valid. The fresh form, NOT_SUPPORTED, makes the joined code come out
            // unchanged.
            std::fill(letters.begin() + first, letters.begin() + last + 1, Letter());
            letters[first].code = joined;
        }
        i += match.length;
    }
}

// The ligatures in use are plain letters, so comparing them does what their regular expressions would.
CArabicReshaper::Match CArabicReshaper::longestMatch(std::u32string_view text) const
{
    Match longest;
    for (size_t group = 0; group < ligatures.size(); group++) {
        const std::u32string& pattern = ligatures[group]->pattern;
        // Only a longer pattern replaces an earlier match, so among equal lengths the first in the
        // list wins. An empty pattern can't match, so a match moves the caller on by at least one.
        if (pattern.size() > longest.length && text.starts_with(pattern))
            longest = { static_cast<int>(group), pattern.size() };
    }
    return longest;
}

std::string CArabicTransformer::TransformToString(const std::string& text)
{
    static const CArabicReshaper reshaper;
    return reshaper.reshape(wstring_to_utf8(vestra::visualOrder(utf8_to_wstring(text), true)));
}
