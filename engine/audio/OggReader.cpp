/*
 * Decodes Ogg Vorbis from memory: the callbacks at the end give libvorbisfile a file-like view of
 * bytes_, with at_ as the read position. Read, Seek and Comment need a stream that the constructor
 * managed to open, which IsOpen tells.
 */
#include "engine/audio/OggReader.hpp"

#include <algorithm>
#include <cstring>

namespace engine {

OggReader::OggReader(std::string_view bytes) : bytes_(bytes) {
  // There is no close callback, as the reader doesn't own the bytes. The library keeps this
  // pointer for its callbacks, so the reader must stay where it is.
  if (ov_open_callbacks(this, &file_, nullptr, 0, {ReadBytes, SeekBytes, nullptr, TellBytes}) != 0) return;
  open_ = true;
  rate_ = static_cast<int>(ov_info(&file_, -1)->rate);
  channels_ = ov_info(&file_, -1)->channels;
  // The total is negative on an error, which counts as 0 frames here.
  frames_ = std::max<int64_t>(ov_pcm_total(&file_, -1), 0);
}

OggReader::~OggReader() {
  if (open_) ov_clear(&file_);
}

std::string_view OggReader::Comment(std::string_view name) {
  const vorbis_comment* comments = ov_comment(&file_, -1);
  for (int i = 0; i < comments->comments; ++i) {
    const std::string_view text(comments->user_comments[i], comments->comment_lengths[i]);
    if (text.starts_with(name)) return text.substr(name.size());
  }
  return {};
}

int OggReader::Read(int frames, std::vector<int16_t>& to) {
  const size_t before = to.size();
  const size_t wanted = static_cast<size_t>(frames) * channels_;
  to.resize(before + wanted);
  size_t have = 0;
  while (have < wanted) {
    int section = 0;
    // One call may return less than asked for, hence the loop. The arguments ask for
    // little-endian, signed 16-bit samples.
    const long got = ov_read(&file_, reinterpret_cast<char*>(&to[before + have]),
                             static_cast<int>(std::min<size_t>(wanted - have, 32768) * 2), 0, 2, 1, &section);
    // A hole is a gap in the data, after which decoding can go on.
    if (got == OV_HOLE) continue;
    if (got <= 0) break;
    have += static_cast<size_t>(got) / 2;
  }
  to.resize(before + have);
  return static_cast<int>(have / channels_);
}

void OggReader::Seek(int64_t frame) {
  ov_pcm_seek(&file_, std::clamp<int64_t>(frame, 0, frames_));
}

size_t OggReader::ReadBytes(void* to, size_t size, size_t count, void* self) {
  auto& reader = *static_cast<OggReader*>(self);
  const size_t got = std::min(size * count, reader.bytes_.size() - reader.at_);
  if (got) std::memcpy(to, reader.bytes_.data() + reader.at_, got);
  reader.at_ += got;
  return size ? got / size : 0;
}

int OggReader::SeekBytes(void* self, ogg_int64_t offset, int from) {
  auto& reader = *static_cast<OggReader*>(self);
  const auto size = static_cast<int64_t>(reader.bytes_.size());
  int64_t target = offset;
  if (from == SEEK_CUR) target += static_cast<int64_t>(reader.at_);
  if (from == SEEK_END) target += size;
  // The very end is a valid target; a refused seek leaves at_ unchanged.
  if (target < 0 || target > size) return -1;
  reader.at_ = static_cast<size_t>(target);
  return 0;
}

long OggReader::TellBytes(void* self) {
  return static_cast<long>(static_cast<OggReader*>(self)->at_);
}

}  // namespace engine
