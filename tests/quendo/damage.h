// Reads a scene again and again, each time damaged otherwise, and plays what still comes up. DAMAGE_ROUNDS makes it run
// longer; the last scene then lies in the file "damaged.quendo".
#pragma once

#include "platform/base/log.h"
#include "tests/quendo/scene_source.h"

#include <fstream>
#include <google/protobuf/stubs/logging.h>
#include <random>

// Every call of next() starts from the whole bytes, so damage does not add up over the rounds. The
// generator runs on, though: to get the damage of a later round again, the same scene bytes and
// seed need the same calls before it.
class Damage {
public:
    explicit Damage(const QuendoInfo::KivFile& scene, unsigned seed = 1) : whole(scene.SerializeAsString()), random(seed) { }

    std::string next()
    {
        std::string bytes = whole;
        // One to three changes. An earlier one may have emptied the string, and below(0) would
        // divide by zero.
        for (size_t changes = 1 + below(3); changes > 0 && !bytes.empty(); --changes) {
            const size_t place = below(bytes.size());
            const size_t length = std::min(below(20), bytes.size() - place);
            switch (below(20)) {
            case 0: bytes.resize(place); break;
            case 1: bytes.erase(place, length); break;
            case 2: bytes.insert(place, bytes.substr(below(bytes.size()), length)); break;
            // 17 of 20 changes land here and leave the length alone: half put in a random byte,
            // half flip a single bit.
            default: bytes[place] = static_cast<char>(below(2) ? below(256) : bytes[place] ^ (1 << below(8)));
            }
        }
        return bytes;
    }

private:
    size_t below(size_t limit) { return random() % limit; }

    std::string whole;
    std::mt19937 random;
};

inline void playDamaged(const QuendoInfo::KivFile& scene, vestra::Scene* stage)
{
    using namespace quendo;
    const char* rounds = std::getenv("DAMAGE_ROUNDS");
    const char* seed = std::getenv("DAMAGE_SEED");
    Damage damage(scene, seed ? std::atoi(seed) : 1);
    const google::protobuf::LogSilencer quiet;
    os::setLogSink([](int, const std::string&, const std::string&) {});
    int shown = 0;
    for (int round = rounds ? std::atoi(rounds) : 100; round > 0; --round) {
        const std::string bytes = damage.next();
        // The temporary stream closes at the end of this statement, so the bytes are on disk
        // before a parse or a frame can crash.
        if (rounds)
            std::ofstream("damaged.quendo", std::ios::binary) << bytes;
        auto message = std::make_shared<QuendoInfo::KivFile>();
        if (!message->ParseFromString(bytes))
            continue;
        auto reader = vestra::makeRef<KIVReader>(NodeLoaderLibrary::getInstance());
        vestra::Node* root = reader->readNodeGraphFromData(message, nullptr, stage->getContentSize());
        if (!root)
            continue;
        ++shown;
        stage->addChild(root);
        // Iterates over a copy that holds references, as the frames run inside the loop.
        for (const auto& timeline : vestra::RefVector<KIVSequence>(reader->getAnimationManager()->getSequences())) {
            reader->getAnimationManager()->runAnimations(timeline->getSequenceId(), 0);
            vestra::Director::getInstance()->runFrame(0.4f);
            vestra::Director::getInstance()->runFrame(0.7f);
        }
        vestra::Director::getInstance()->runFrame(0);
        stage->removeAllChildren();
    }
    os::setLogSink({});
    // Without this the test could pass though no scene was ever built. A DAMAGE_ROUNDS of 10 or
    // less therefore fails.
    EXPECT_GT(shown, 10) << "the damage goes too deep to reach the nodes";
}
