#pragma once
#include <vorbis/vorbisfile.h>

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

/// Decodes Ogg Vorbis with libvorbisfile. The bytes must outlive the reader.
class OggReader {
 public:
  explicit OggReader(std::string_view bytes);
  ~OggReader();
  OggReader(const OggReader&) = delete;

  bool IsOpen() const { return open_; }
  int Rate() const { return rate_; }
  int Channels() const { return channels_; }
  int64_t Frames() const { return frames_; }  ///< samples per channel
  /// The value of a Vorbis comment, by its prefix: "COMMENT=".
  std::string_view Comment(std::string_view name);

  /// Appends up to this many frames; fewer only at the end or where the file is damaged.
  int Read(int frames, std::vector<int16_t>& to);
  void Seek(int64_t frame);

 private:
  static size_t ReadBytes(void* to, size_t size, size_t count, void* self);
  static int SeekBytes(void* self, ogg_int64_t offset, int from);
  static long TellBytes(void* self);

  std::string_view bytes_;
  size_t at_ = 0;
  OggVorbis_File file_{};
  bool open_ = false;
  int rate_ = 0;
  int channels_ = 0;
  int64_t frames_ = 0;
};

}  // namespace engine
