/*
 * Turns Ogg Vorbis bytes or raw samples into clips. Read takes the format from the reader first,
 * because that decides whether the clip is streamed; a streamed one keeps just its encoded bytes,
 * while a short one is decoded and its loop margins are cut. The encoded bytes stay in the clip,
 * so Samples can decode again after ReleaseSamples.
 */
#include "engine/audio/SoundClip.hpp"

#include <charconv>
#include <cmath>

#include "engine/audio/OggReader.hpp"

namespace engine {

namespace {

constexpr const char* kComment = "COMMENT=";
constexpr int kDecodedFrames = 1 << 16;  ///< in one step

int MarginOf(std::string_view comment) {
  constexpr std::string_view kMark = "loop margin ";
  int margin = 0;
  if (comment.starts_with(kMark))
    std::from_chars(comment.data() + kMark.size(), comment.data() + comment.size(), margin);
  return margin;
}

/// Cross-fades the loop's end into the lead-in margin, then trims both margins.
void CutMargins(std::vector<int16_t>& samples, int channels, int marginFrames) {
  const size_t margin = static_cast<size_t>(marginFrames) * channels;
  // At least one margin must be left after trimming. With a margin of 100, 300 mono samples stay
  // as they are and 301 become 101.
  if (marginFrames <= 0 || samples.size() <= 3 * margin) return;
  const size_t end = samples.size() - margin;
  for (size_t i = 0; i < margin; ++i) {
    // Dividing by the channels gives both sides of a stereo frame the same weight. A margin of 4
    // yields 0.25, 0.5, 0.75 and 1, so the last frame equals the end of the lead-in, and the
    // loop's first frame follows it naturally.
    const float weight = static_cast<float>(i / channels + 1) / static_cast<float>(marginFrames);
    int16_t& sample = samples[end - margin + i];
    sample = static_cast<int16_t>(std::lround(sample * (1 - weight) + samples[i] * weight));
  }
  samples.resize(end);
  samples.erase(samples.begin(), samples.begin() + static_cast<ptrdiff_t>(margin));
}

std::vector<int16_t> Decode(OggReader& reader) {
  std::vector<int16_t> samples;
  while (reader.Read(kDecodedFrames, samples)) {
  }
  CutMargins(samples, reader.Channels(), MarginOf(reader.Comment(kComment)));
  samples.shrink_to_fit();
  return samples;
}

Asset<SoundClip> ReportError(Report& report, const char* what) {
  report.lines.push_back(report.file + ": " + what);
  return nullptr;
}

}  // namespace

Asset<SoundClip> SoundClip::Read(const std::string& bytes, Report& report, Resources&) {
  OggReader reader(bytes);
  if (!reader.IsOpen()) return ReportError(report, "isn't an Ogg Vorbis file");
  if (reader.Channels() > 2) return ReportError(report, "has more than two channels");
  auto clip = std::make_shared<SoundClip>();
  clip->encoded = bytes;
  clip->rate = reader.Rate();
  clip->channels = reader.Channels();
  clip->frames = reader.Frames();
  // Needs the encoded bytes, rate and frames set above.
  if (clip->IsStreamed()) return clip;
  clip->isLoop = MarginOf(reader.Comment(kComment)) > 0;
  clip->samples_ = Decode(reader);
  // Counted again because cutting the margins shortens the clip.
  clip->frames = static_cast<int64_t>(clip->samples_.size()) / clip->channels;
  if (!clip->frames) return ReportError(report, "holds no sound");
  return clip;
}

const std::vector<int16_t>& SoundClip::Samples() {
  if (samples_.empty() && !encoded.empty()) {
    OggReader reader(encoded);
    samples_ = Decode(reader);
  }
  return samples_;
}

void SoundClip::ReleaseSamples() {
  // A clip from Make has no encoded bytes to decode again, so it keeps its samples.
  if (!encoded.empty()) samples_ = {};
}

Asset<SoundClip> SoundClip::Make(std::vector<int16_t> samples, int channels, int rate) {
  auto clip = std::make_shared<SoundClip>();
  clip->channels = channels;
  clip->rate = rate;
  clip->frames = static_cast<int64_t>(samples.size()) / channels;
  clip->samples_ = std::move(samples);
  return clip;
}

}  // namespace engine
