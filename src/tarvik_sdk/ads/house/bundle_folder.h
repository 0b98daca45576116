// The folder of one downloaded house ad. Its name comes from a server, so this is the only place that makes paths of it.
#pragma once

#include <optional>
#include <string>
#include <vector>

// What the interstitial of a bundle needs. The names are those of files in the folder.
struct HouseAdResources {
    std::string folder;
    std::vector<std::string> sheets, pictures, sounds;
};

struct IconPloxPathData {
    std::string sheet, sceneFile; // Full paths.
    int adIndex = -1; // -1: there is no icon.
};

class BundleFolder {
public:
    static constexpr char layoutName[] = "KivInterstitialAd";

    // From the address of the archive, or from the folder's own name. Nothing for a name that would lead elsewhere.
    static std::optional<BundleFolder> of(const std::string& addressOrName);

    const std::string& name() const { return folderName; }
    bool exists() const;
    void removeIfDamaged() const; // It reads every file.
    std::string archivePath() const { return path() + ".zip"; }
    bool unpack() const; // The downloaded archive is used up.

    // A bundle that turns out to be incomplete is removed.
    std::optional<HouseAdResources> resources() const;
    IconPloxPathData icon(int adIndex) const;

private:
    explicit BundleFolder(std::string name) : folderName(std::move(name)) { }
    std::string path() const;
    bool keepIfItHas(const std::vector<std::string>& files) const;

    std::string folderName;
};
