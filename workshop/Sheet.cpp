#include "workshop/Sheet.hpp"

#include <algorithm>

#include "engine/storage/Files.hpp"

namespace workshop {

using engine::Picture;

void WriteSheet(const std::string& file, const std::vector<engine::Asset<Picture>>& pictures, int columns) {
  const int width = pictures.at(0)->Width(), height = pictures[0]->Height(), count = static_cast<int>(pictures.size());
  columns = std::min(columns, count);
  const int rows = (count + columns - 1) / columns;
  Picture sheet(width * columns, height * rows);
  std::vector<engine::Pixel>& to = sheet.MutablePixels();
  for (int i = 0; i < count; ++i) {
    const int left = i % columns * width, low = (rows - 1 - i / columns) * height;
    const std::vector<engine::Pixel>& from = pictures[static_cast<size_t>(i)]->Pixels();
    for (int y = 0; y < height; ++y)
      std::copy_n(from.begin() + y * width, width, to.begin() + (low + y) * sheet.Width() + left);
  }
  engine::WriteFile(file, sheet.ToPng());
}

}  // namespace workshop
