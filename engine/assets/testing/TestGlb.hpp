/*
 * Assembles a minimal binary glTF file in memory: a 12-byte header, a JSON chunk and a binary
 * chunk with the vertices and indices.
 */
#pragma once
#include <cstdint>
#include <string>

namespace engine {

/// A GLB file with the given "scenes" and "nodes" members. Its mesh 0 is the triangle (x, 0, 0), (0, 1, 0), (0, 0, 1).
inline std::string MakeTriangleGlb(const std::string& scenesAndNodes, uint16_t lastIndex = 2, float x = 1) {
  const float positions[] = {x, 0, 0, 0, 1, 0, 0, 0, 1};
  // Three indices take 6 bytes and the padding makes 8, so the buffer has 36 + 8 = 44 bytes.
  const uint16_t indices[] = {0, 1, lastIndex, 0};  // padded to four bytes
  std::string json = R"({"asset": {"version": "2.0"}, )" + scenesAndNodes + R"(,
    "meshes": [{"primitives": [{"attributes": {"POSITION": 0}, "indices": 1}]}],
    "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
                  {"bufferView": 1, "componentType": 5123, "count": 3, "type": "SCALAR"}],
    "bufferViews": [{"buffer": 0, "byteLength": 36}, {"buffer": 0, "byteOffset": 36, "byteLength": 6}],
    "buffers": [{"byteLength": 44}]})";
  // Chunks must end on a multiple of four: 301 bytes of JSON become 304, filled with spaces, which
  // JSON ignores.
  json.resize((json.size() + 3) / 4 * 4, ' ');
  std::string binary(reinterpret_cast<const char*>(positions), sizeof positions);
  binary.append(reinterpret_cast<const char*>(indices), sizeof indices);

  // Copies the lowest four bytes, which relies on a little-endian machine.
  const auto uint32 = [](size_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
  // The zero is added as a character because a string literal would end at it.
  const std::string chunks = uint32(json.size()) + "JSON" + json + uint32(binary.size()) + "BIN" + '\0' + binary;
  constexpr size_t kHeaderSize = 12;
  return "glTF" + uint32(2) + uint32(kHeaderSize + chunks.size()) + chunks;
}

}  // namespace engine
