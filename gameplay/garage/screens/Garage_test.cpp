#include "engine/render/Camera.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/ui/elements/SceneText.hpp"
#include "framework/cameras/CameraTouch.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/garage/scene/GarageSceneSystem.hpp"
#include "gameplay/garage/scene/GetNewCarSceneSystem.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/vehicles/CustomLicensePlateModel.hpp"
#include "gameplay/race/vehicles/VehicleUpgradeModel.hpp"
#include "gameplay/testing/OnlineGame.hpp"

namespace gameplay {
namespace {

using vehicle_sim::QVC_Main;

constexpr int kCoupe = 1002;
constexpr int kCoupePrice = 26000;
constexpr int kFirstEvent = 101;

int64_t Cash() {
  return CurrentPlayer().basicdata().cash();
}

const records::VehicleConfig& Car(int id) {
  return *framework::VehicleConfigModel::Instance().GetConfigByID(id);
}

std::string PaintOf(const engine::Object& car) {
  for (const auto* view : car.FindAll<engine::MeshView>(engine::Search::Children))
    for (const auto& material : view->materials)
      if (material->name == "paint") return material->color.ToHex();
  return "";
}

std::string PlateOf(const engine::Object& car) {
  const auto* letters = car.Find("Chassis/plate")->Find<engine::SceneText>(engine::Search::Children);
  return letters ? letters->text : "";
}

class Garage : public OnlineGame {
 protected:
  void Open(VehicleListType type) {
    VehicleListModel::Instance().SetListType(type);
    GarageSceneSystem::Instance().EnterGarageScene({}, {});
    ASSERT_TRUE(Play("wait panel VehicleListPanel"));
  }
  QVC_Main& Shown() { return *host->GetWorld().Find<QVC_Main>(); }
  /// Plays the steps and waits for the server's answers.
  void Do(const std::string& steps) {
    EXPECT_TRUE(Play(steps));
    Settle();
  }
  void LoseAnswerTo(const std::string& steps, protocol::CommandID answer) {
    relay->CutBefore(answer);
    const int logins = Sent("PlayerDataReplaced");
    EXPECT_TRUE(Play(steps + "\ntext equals Tip_Text Connection Error"));
    UntilTrue([&] { return Sent("PlayerDataReplaced") > logins; });
    Settle();
  }
  void TearDown() override { EXPECT_THAT(errors, testing::IsEmpty()); }
};

TEST_F(Garage, TheCarThatWasBuiltIsTheCarThatRaces) {
  EnterAsGuest("startCash: 100000\nstartVehicleTuningToken: 2");
  Open(VehicleListType::AutoShow);
  Do("press VehicleListItem_1002/Select_Button\npress AutoShowConsumeButtonRoot_Transform/Consume_Button\n"
     "wait object AutoShowOwnedRoot_Transform");
  EXPECT_EQ(Cash(), 100000 - kCoupePrice);
  EXPECT_EQ(PlateOf(Shown().GetObject()), "") << "the auto show has no customisations";
  const std::string stockPaint = PaintOf(Shown().GetObject());

  Open(VehicleListType::Garage);
  Do("press VehicleListItem_1002/Select_Button\ncopy PerformanceScore_Text\npress Upgrade_Button");
  const auto buy = [this](const std::string& kind, int part, const std::string& payButton) {
    Do("press VehicleUpgradePanel/" + kind + "_Button\npress UpgradeDetailItem_" + std::to_string(part) +
       "/Select_Button\npress UpgradeDetailPanel/" + payButton +
       "/Consume_Button\nwait object Installed_Text\npress UpgradeDetailPanel/Back_Button");
  };
  buy("Engine", 100211, "ConsumeButtonRoot_Transform");
  buy("Brake", 100231, "ConsumeButtonRoot_Transform");
  buy("NOS", 100241, "ConsumeTicketButtonRoot_Transform");
  Do(R"(press VehicleUpgradePanel/Back_Button
        text differs PerformanceScore_Text $copied
        press Customization_Button
        press Camber_Button)");
  const auto record = [] { return *VehicleListModel::GetVehicleInfo(kCoupe); };
  EXPECT_EQ(record().inusingengineupgradeid(), 100211);
  EXPECT_EQ(CurrentPlayer().basicdata().vehicletuningtoken(), 0);

  const vehicle_sim::QVC_VehicleSettings& settings = Shown().qvcVS;
  Do("slide Front_Slider 1");
  EXPECT_NEAR(settings.front_Camber_StartAngle, 3, 0.1f);
  Do("press CustomCamberPanel/Cancel_Button\ntext equals FrontValue_Text 0.0");
  EXPECT_EQ(settings.front_Camber_StartAngle, 0);
  const auto save = [](const std::string& panel) {
    return "\npress " + panel + "/Consume_Button\nwait hidden " + panel + "/Cancel_Button\npress " + panel +
           "/Back_Button\nwait gone " + panel;
  };
  Do("slide Rear_Slider 1" + save("CustomCamberPanel"));
  EXPECT_EQ(record().frontcamberstartangle(), 0);
  EXPECT_NEAR(record().rearcamberstartangle(), 0.5f, 0.02f);
  Do("press RimSize_Button\nslide Front_Slider 1" + save("CustomRimSizePanel"));
  const float slope = Shown().GetObject().Forward().y;
  Do("press Suspension_Button\nslide Rear_Slider 0\nwait 1");
  EXPECT_GT(Shown().GetObject().Forward().y, slope + 0.005f) << "the tail is lowered";
  Do(save("CustomSuspensionPanel"));
  Do("press Painting_Button\npress CustomPaintingItem_100204/Select_Button" + save("CustomPaintingPanel"));
  Do("press LisencePlate_Button\npress CustomLicensePlateItem_0/Down_Button");
  EXPECT_EQ(PlateOf(Shown().GetObject()), "LAVORMEX") << "a preview";
  Do(save("CustomLicensePlatePanel"));
  EXPECT_EQ(record().inusingpaintingid(), 100204);
  EXPECT_EQ(CurrentPlayer().playervehicledata().inusinglicenseplate(), "LAVORMEX");
  Do("press Camber_Button\nslide Rear_Slider 0\npress CustomCamberPanel/Back_Button");  // abandoned
  const vehicle_sim::QVC_VehicleSettings built = settings;
  EXPECT_GT(built.rear_Camber_StartAngle, 2.9f);
  EXPECT_GT(built.wheelRadiusScaleFront, 1);
  EXPECT_LT(built.rear_BuiltinSuspension_Distance, built.front_BuiltinSuspension_Distance);

  const auto* event = framework::RaceEventConfigModel::Instance().GetConfigByID(kFirstEvent);
  RaceEventModel::Instance().SelectRaceEvent(event);
  RaceSceneModel::Instance().SetRaceEventConfig(event);
  Open(VehicleListType::SelectVehicle);
  Do("press VehicleListItem_1002/Select_Button\npress SelectCar_Button");
  UntilTrue([] { return RaceSceneModel::Instance().CurrentState == RaceSceneState::Racing; });
  const QVC_Main& racer = *RaceSceneModel::Instance().PlayerQVCMain;
  EXPECT_EQ(racer.qvcVS.rear_Camber_StartAngle, built.rear_Camber_StartAngle);
  EXPECT_EQ(racer.qvcVS.wheelRadiusScaleFront, built.wheelRadiusScaleFront);
  EXPECT_EQ(racer.qvcVS.rear_BuiltinSuspension_Distance, built.rear_BuiltinSuspension_Distance);
  EXPECT_TRUE(racer.qvcVS.useNOS);
  EXPECT_GT(racer.qvcVS.nosMotorTorque, 0);
  const auto& stock = *framework::VehiclePerformanceConfigModel::Instance().GetConfigByID(kCoupe);
  EXPECT_GT(racer.qvcVS.motorTorque, stock.maxenginetorque());
  EXPECT_GT(racer.qvcVS.brakeTorque, stock.maxbraketorque());
  EXPECT_EQ(PaintOf(racer.GetObject()),
            framework::PaintingConfigModel::Instance().GetConfigByID(100204)->mainpaintinghexcolor());
  EXPECT_EQ(PlateOf(racer.GetObject()), "LAVORMEX");

  GetNewCarModel::Instance().SetNewCarConfig(kCoupe);
  int closings = 0;
  GetNewCarSceneSystem::Instance().EnterGetNewCarScene([&] { ++closings; });
  Do("press GetNewCarPanel/Continue_Button\nwait gone GetNewCarPanel");
  EXPECT_EQ(closings, 1);
  EXPECT_EQ(PaintOf(*GetNewCarModel::Instance().VehicleGameObject), stockPaint) << "the paint leaked to other copies";
}

TEST_F(Garage, RefusalsAndLostAnswersLeaveMoneyCarAndScreenInAgreement) {
  EnterAsGuest("startCash: 1000");
  Open(VehicleListType::Garage);
  Do("press Upgrade_Button\npress VehicleUpgradePanel/Engine_Button\npress UpgradeDetailItem_100111/Select_Button");
  LoseAnswerTo("press ConsumeButtonRoot_Transform/Consume_Button", protocol::EConsumeItem_Server2Client);
  EXPECT_EQ(Cash(), 280);
  Do("press Install_Button\nwait object Installed_Text");
  EXPECT_EQ(Cash(), 280);

  Do("press UpgradeDetailPanel/Back_Button\npress VehicleUpgradePanel/Back_Button\npress Customization_Button\n"
     "press Camber_Button\nslide Front_Slider 1");
  LoseAnswerTo("press CustomCamberPanel/Consume_Button", protocol::EVehicleCustom_Server2Client);
  Do("wait hidden CustomCamberPanel/Consume_Button\ntext equals FrontValue_Text 0.5");
  EXPECT_EQ(Cash(), 100);

  Do("slide Front_Slider 0\npress CustomCamberPanel/Consume_Button\ntext equals Tip_Text Failed to Apply\n"
     "wait object CustomCamberPanel/Cancel_Button");
  EXPECT_EQ(Cash(), 100);
  EXPECT_LT(Shown().qvcVS.front_Camber_StartAngle, 0);
  Do("press CustomCamberPanel/Cancel_Button");
  EXPECT_GT(Shown().qvcVS.front_Camber_StartAngle, 0);
}

TEST_F(Garage, EveryCarStandsStillOnItsWheels) {
  EnterAsGuest();
  Open(VehicleListType::AutoShow);
  for (const records::VehicleConfig* car : VehicleListModel::Instance().AllConfigList) {
    VehicleListModel::Instance().SelectVehicle(*car);
    Do("hold UpArrow LeftArrow 1");
    ASSERT_EQ(host->GetWorld().FindAll<QVC_Main>().size(), 1u);
    EXPECT_LT(Shown().GetObject().Position().Length(), 0.02f) << car->prefabname();
    EXPECT_LT(Angle(Shown().GetObject().Rotation(), engine::Quat{}), 0.5f) << car->prefabname();
    EXPECT_FALSE(Shown().engineRunning) << car->prefabname();
  }
}

TEST_F(Garage, TheWheelZoomsTheCarButNotOverAList) {
  EnterAsGuest();
  Open(VehicleListType::Garage);
  const engine::Camera& camera =
      *host->GetWorld().Find<framework::CameraPinchZoom>()->GetObject().Get<engine::Camera>();
  const float whole = camera.fieldOfView;
  Do("wait gone LoadingPanel\nscroll 0.5 0.1 up 2\nwait 0.5");
  EXPECT_EQ(camera.fieldOfView, whole);
  Do("scroll 0.5 0.6 up 2\nwait 0.5");
  const float near = camera.fieldOfView;
  EXPECT_LT(near, whole);
  Do("press Zoom_Button\nwait panel VehicleCapturePanel\nwait 1");
  EXPECT_EQ(camera.fieldOfView, near);
  Do("scroll 0.5 0.6 down 1\nscroll 0.5 0.6 down 1\nwait 0.5");
  EXPECT_GT(camera.fieldOfView, whole);
}

TEST_F(Garage, ListsScoresAndPlateFollowTheirRules) {
  EnterAsGuest();
  VehicleListModel& list = VehicleListModel::Instance();
  records::RaceEventConfig event;
  RaceEventModel::Instance().CurrentSelectedRaceEventConfig = &event;
  const struct {
    int eventClass;
    int eventCar;
    VehicleListType type;
    bool filtered;
    std::vector<int> expected;
  } cases[] = {{0, 0, VehicleListType::SelectVehicle, false, {1001}},
               {2, 0, VehicleListType::SelectVehicle, false, {}},
               {2, 1014, VehicleListType::SelectVehicle, false, {1014}},
               {2, 0, VehicleListType::AutoShow, true, {1005, 1006, 1007, 1008}}};
  for (const auto& [eventClass, eventCar, type, filtered, expected] : cases) {
    event.set_vehicleclass(eventClass);
    event.set_specificvehicleid(eventCar);
    list.SetListType(type, filtered);
    std::vector<int> ids;
    for (const records::VehicleConfig* car : list.AllConfigList) ids.push_back(car->id());
    EXPECT_EQ(ids, expected);
    EXPECT_TRUE(list.CurrentVehicleConfig);
  }
  RaceEventModel::Instance().CurrentSelectedRaceEventConfig = nullptr;

  // 205 HP, and a gearbox with 2.4, 4 and 0.38.
  EXPECT_NEAR(VehicleUpgradeModel::GetPerformanceScore(Car(1001), PerformanceInfoType::Acceleration, false),
              20.5f + 10 + 20 + 12, 0.01f);
  EXPECT_EQ(ScoreScale(0.5f, 0).Text(0.4f, 0.3f), "4.0 <color=#2BB248>+2.0</color>");
  EXPECT_EQ(ScoreScale(0.5f, 0).Text(0.2f, 0.3f), "4.0 <color=#EC2E2B>-2.0</color>");

  records::PlayerVehicleData& vehicles = *PlayerDataModel::Instance().Data()->mutable_playervehicledata();
  vehicles.mutable_ownedvehicleinfomap()->mutable_infomap(0)->mutable_value()->set_inusingengineupgradeid(100211);
  EXPECT_TRUE(VehicleUpgradeModel::GetInUseConfigForVehicle(1001, records::UpgradeType::Engine)->isstock());
  vehicles.set_inusinglicenseplate("ab");
  EXPECT_EQ(CustomLicensePlateModel::GetSavedLicensePlate(), "abVORMEX");
  for (const auto [current, next, previous] : {std::array{'A', 'B', '0'}, {'0', 'A', '9'}, {'a', 'B', '0'}}) {
    EXPECT_EQ(CustomLicensePlateModel::GetNextChar(current), next);
    EXPECT_EQ(CustomLicensePlateModel::GetLastChar(current), previous);
  }
}

}  // namespace
}  // namespace gameplay
