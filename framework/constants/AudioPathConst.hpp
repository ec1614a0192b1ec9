#pragma once

namespace framework {

/// Paths of the sounds and the music that the whole game shares.
struct AudioPathConst {
#define SOUND(Name) static constexpr const char* Name = "Audios/" #Name;
#define IN(Group, Name) static constexpr const char* Group##_##Name = "Audios/" #Group "/" #Name;
  // clang-format off
  SOUND(AddCash) SOUND(AddCoin) SOUND(AddDiamond) SOUND(AddExp) SOUND(AddGold) SOUND(AddPower) SOUND(AddScore)
  SOUND(ButtonCancel) SOUND(ButtonClick) SOUND(ButtonConfirm) SOUND(ClosePanel) SOUND(CoinNotEnough) SOUND(Error)
  SOUND(GetBonus) SOUND(LevelUp) SOUND(NewMail) SOUND(NewMessage) SOUND(PanelSlideIn) SOUND(ShowDialog)
  SOUND(ShowPanel) SOUND(silence) SOUND(Spin) SOUND(SpinFinish) SOUND(ToggleClick)
  IN(Audio, SpinEnd) IN(Audio, SpinStart)
  IN(Music, BassOdyssey) IN(Music, ElectricSerenity) IN(Music, NebulaDrift) IN(Music, RaceEndCandidate)
  IN(Music, Season2OST)
  IN(Race, StartGo) IN(Race, StartLight)
  IN(Woosh, PassBy1) IN(Woosh, PassBy2) IN(Woosh, PassByEV) IN(Woosh, PassByFastSpeed)
  IN(Woosh, PassByFastSpeedLong) IN(Woosh, PassByHeavyFast)
  // clang-format on
#undef IN
#undef SOUND
};

}  // namespace framework
