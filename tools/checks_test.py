"""Tests that the source checks detect their violations."""
import pathlib
import tempfile
import unittest

import check_borders
import check_co_await


def border_faults(files):
    with tempfile.TemporaryDirectory() as folder:
        for name, text in files.items():
            file = pathlib.Path(folder, name)
            file.parent.mkdir(parents=True, exist_ok=True)
            file.write_text(text)
        return list(check_borders.faults_in(pathlib.Path(folder)))


class Borders(unittest.TestCase):
    def test_names_file_line_and_rule(self):
        files = {
            'CMakeLists.txt': 'part(engine/sound LIBS openal)\npart(cars USES engine/sound)\n'
                              'part(server)\npart(screens\n  USES cars)  # part(ghost)\n',
            'engine/README.md': '', 'cars/README.md': '', 'server/README.md': '',
            'engine/sound/Device.hpp': '#include <AL/al.h>\n',
            'engine/sound/Voice.hpp': '#include "engine/sound/Device.hpp"\n',
            'engine/sound/Mixer.hpp': '#include <vector>\n',
            'cars/Horn.cpp': '#include "engine/sound/Mixer.hpp"\n\n'
                             '#include "engine/sound/Voice.hpp"\n'
                             '#include "screens/Dashboard.hpp"\n#include <asio.hpp>\n',
            'cars/Horn_test.cpp': '#include <AL/al.h>\n',
            'server/Main.cpp': '#include <asio.hpp>\n',
            'screens/Dashboard.hpp': '#include "cars/Mixer.hpp"\n',
        }
        self.assertEqual(border_faults(files), [
            'cars/Horn.cpp:3: OpenAL belongs behind an interface of the engine',
            'cars/Horn.cpp:4: cars may not use screens; see its line in CMakeLists.txt',
            'cars/Horn.cpp:5: Asio belongs behind an interface of the engine',
            'screens/Dashboard.hpp:1: there is no cars/Mixer.hpp; did you mean '
            'engine/sound/Mixer.hpp?',
            'screens: needs a README.md: its purpose, the first file to read, what it may use'])

    def test_features_see_only_what_others_publish(self):
        def including(*paths):
            return ''.join(f'#include "{path}.hpp"\n' for path in paths)

        files = {
            'CMakeLists.txt': 'part(app)\npart(gameplay FEATURES TESTS_USE app)\n',
            'gameplay/README.md': '',
            'gameplay/race/flow/RaceModel.hpp': 'class Camera; class Pause;  // no Secret',
            'gameplay/race/flow/Camera.hpp': '',
            'gameplay/race/flow/Secret.hpp': '',
            'gameplay/economy/widgets/Price.hpp': '', 'gameplay/testing/Player.hpp': '',
            'app/Game.hpp': '', 'app/README.md': '',
            'gameplay/race/flow/Pause.hpp': 'class Pause : public framework::PanelBase {};',
            'gameplay/menu/shop/Shop.cpp': including(
                'gameplay/race/flow/RaceModel', 'gameplay/race/flow/Camera',
                'gameplay/economy/widgets/Price', 'gameplay/race/flow/Secret',
                'gameplay/race/flow/Pause', 'gameplay/testing/Player', 'app/Game')
            + 'Send("Bought");\nBound<Text> price{this, "."};\nBound<Text> title_{this, "."};',
            'gameplay/menu/shop/Shop_test.cpp': including('gameplay/testing/Player', 'app/Game')
            + 'Send("Bought");',
        }
        self.assertEqual(border_faults(files), [
            'gameplay/menu/shop/Shop.cpp:7: gameplay may not use app; see its line in '
            'CMakeLists.txt',
            'gameplay/menu/shop/Shop.cpp:4: gameplay/race/flow/Secret.hpp is private to its '
            'feature; see gameplay/README.md',
            'gameplay/menu/shop/Shop.cpp:5: gameplay/race/flow/Pause.hpp is private to its '
            'feature; see gameplay/README.md',
            'gameplay/menu/shop/Shop.cpp:6: only tests may use gameplay/testing/Player.hpp',
            'gameplay/menu/shop/Shop.cpp:8: a message ID must be a constant',
            "gameplay/menu/shop/Shop.cpp:10: a bound element's name has no underscore at its end"])

    def test_layered_parts_depend_only_downwards(self):
        for part, lower, upper in [('framework', 'bus', 'launch'), ('vehicle_sim', 'wheel', 'ai'),
                                   ('engine/ui', 'elements', 'controls'),
                                   ('gameplay', 'base/player', 'menu/hubs')]:
            files = {
                'CMakeLists.txt': f'part({part})\n', f'{part.split("/")[0]}/README.md': '',
                f'{part}/{lower}/LowModel.hpp': f'#include "{part}/{upper}/HighModel.hpp"\n',
                f'{part}/{upper}/HighModel.hpp': f'#include "{part}/{lower}/LowModel.hpp"\n',
                f'{part}/stray/file/Stray.hpp': '',
                f'{part}/{lower}/Low_test.cpp': f'#include "{part}/{upper}/HighModel.hpp"\n',
            }
            self.assertCountEqual([fault.split(':')[0] for fault in border_faults(files)],
                                  [f'{part}/{lower}/LowModel.hpp', f'{part}/stray/file/Stray.hpp'])

    def test_views_guard_the_callbacks_that_they_give_away(self):
        for owner, statement, is_safe in [
            ('ShopPanel', 'Popups::Instance().Ask(Title(), [id, this](bool) { Buy(id); });', False),
            ('ShopPanel', 'Send(kOpen, [this] {});', False),
            ('ShopPanel', 'Popups::Instance().Ask(WhileAlive([this] { Run([this] {}); }));', True),
            ('ShopPanel', 'Send(kOpen);\n  OnClick(buy, [this] {});', True),
            ('ShopModule', 'Popups::Instance().Ask([this] {});', True),
        ]:
            text = f'void {owner}::Awake() {{\n  {statement}\n}}\n'
            self.assertEqual(not any(check_borders.unguarded_callbacks(text, {'ShopPanel'})),
                             is_safe, statement)


class Waits(unittest.TestCase):
    def test_tells_safe_forms_from_those_that_crash(self):
        for statement, is_safe in {
            'co_await Seconds(2);': True,
            'const bool again = co_await Ask("Once {more}?");': True,
            'if (slow) co_await NextFrame();': True,
            'co_await Until([this] { return free; });': True,
            '// if (co_await Ask())': True,
            'if (co_await Ask()) Go();': False,
            'while (co_await Ask()) {}': False,
            'Show(name, co_await Ask());': False,
            'co_await Show(Options{.title = name});': False,
            'co_await Show({name});': False,
            'co_await Show([name] { Log(name); });': False,
        }.items():
            with self.subTest(statement):
                self.assertEqual(
                    not list(check_co_await.faults('Task Play() {\n' + statement + '\n}')), is_safe)
