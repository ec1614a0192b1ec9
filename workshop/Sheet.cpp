/*
 * Copies pictures row by row into one large picture, from left to right and top to bottom, and
 * writes it as PNG. The first picture sets the cell size, so the others need the same size;
 * `columns` has to be at least 1.
 */
#include "workshop/Sheet.hpp"

#include <algorithm>
#include <stdexcept>

#include "engine/storage/Files.hpp"

namespace workshop {

using engine::Picture;

void WriteSheet(const std::string& file, const std::vector<engine::Asset<Picture>>& pictures, int columns) {
  // at() throws for an empty list; after that, index 0 is known to exist.
  const int width = pictures.at(0)->Width();
  const int height = pictures[0]->Height();
  const int count = static_cast<int>(pictures.size());
  columns = std::min(columns, count);
  // Rounds up: 7 pictures in 3 columns need (7 + 2) / 3 = 3 rows.
  const int rows = (count + columns - 1) / columns;
  Picture sheet(width * columns, height * rows);
  std::vector<engine::Pixel>& target = sheet.MutablePixels();
  for (int i = 0; i < count; ++i) {
    const int left = i % columns * width;
    // Pixel rows count from the bottom, so the first row of pictures gets the highest offset: with
    // 3 rows, picture 0 starts at 2 * height.
    const int bottom = (rows - 1 - i / columns) * height;
    const std::vector<engine::Pixel>& source = pictures[static_cast<size_t>(i)]->Pixels();
    for (int y = 0; y < height; ++y)
      std::copy_n(source.begin() + y * width, width, target.begin() + (bottom + y) * sheet.Width() + left);
  }
  if (!engine::WriteFile(file, sheet.ToPng())) throw std::runtime_error(file + " can't be written");
}

}  // namespace workshop
