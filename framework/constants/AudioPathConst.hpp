#pragma once

namespace framework {

/// Paths of the sounds and the music that the whole game shares.
struct AudioPathConst {
#define SOUND(Name) static constexpr const char* Name = "Audios/" #Name;
#define IN(Group, Name) static constexpr const char* Group##_##Name = "Audios/" #Group "/" #Name;
  // clang-format off
  SOUND(AddExp) SOUND(ButtonClick) SOUND(ClosePanel) SOUND(GetBonus) SOUND(LevelUp) SOUND(ShowPanel)
  IN(Audio, SpinEnd) IN(Audio, SpinStart) IN(Music, RaceEndCandidate) IN(Music, Season2OST)
  IN(Race, StartGo) IN(Race, StartLight)
  IN(Woosh, PassBy1) IN(Woosh, PassByEV) IN(Woosh, PassByFastSpeed) IN(Woosh, PassByFastSpeedLong)

  // The game doesn't use these yet.
  SOUND(AddCash) SOUND(AddCoin) SOUND(AddDiamond) SOUND(AddGold) SOUND(AddPower) SOUND(AddScore) SOUND(ButtonCancel)
  SOUND(ButtonConfirm) SOUND(CoinNotEnough) SOUND(Error) SOUND(NewMail) SOUND(NewMessage) SOUND(PanelSlideIn)
  SOUND(ShowDialog) SOUND(silence) SOUND(Spin) SOUND(SpinFinish) SOUND(ToggleClick)
  IN(Music, BassOdyssey) IN(Music, ElectricSerenity) IN(Music, NebulaDrift) IN(Woosh, PassBy2)
  IN(Woosh, PassByHeavyFast)
  // clang-format on
#undef IN
#undef SOUND
};

}  // namespace framework
