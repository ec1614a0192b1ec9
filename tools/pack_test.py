import pathlib
import tempfile
import unittest

import pack


class Packing(unittest.TestCase):
    def test_every_file_has_its_place(self):
        for path, target in {
            'gameplay/daily/spin/SpinPanel.yaml': 'Prefabs/UIModule/Spin/SpinPanel.yaml',
            'gameplay/daily/spin/SpinItem.yaml': 'Prefabs/UIModule/Spin/SpinItem.yaml',
            'gameplay/economy/widgets/InboxRow.yaml': 'Prefabs/UIModule/InboxRow/InboxRow.yaml',
            'gameplay/race/Sprites/TrophyIcon/1.png': 'Sprites/TrophyIcon/1.png',
            'content/Prefabs/Common/UIMask/BlackMask.yaml': 'Prefabs/Common/UIMask/BlackMask.yaml',
            'content/sounds/Audios/Woosh/PassBy1.ogg': 'Audios/Woosh/PassBy1.ogg',
            'content/ui/parts/Buttons.yaml': 'Parts/Buttons.yaml',
            'gameplay/daily/spin/SpinPanel.cpp': None,
        }.items():
            self.assertEqual(pack.target_of(path), target, path)

    def test_faults(self):
        for files, fault in (
            (['gameplay/a/SpinPanel.yaml', 'gameplay/b/SpinPanel.yaml'], 'same packaged path'),
            (['content/Sprites/Coin.jpg', 'gameplay/a/Sprites/Coin.png'], 'same packaged path'),
            (['gameplay/a/notes.odt'], 'no rule'),
        ):
            faults = pack.plan(files)[1]
            self.assertEqual(len(faults), 1)
            self.assertIn(fault, faults[0])

    def test_follows_changes(self):
        with tempfile.TemporaryDirectory() as name:
            folder = pathlib.Path(name)
            (folder / 'Data').mkdir()
            (folder / 'Data/Compiled').write_text('kept')
            root = pathlib.Path(pack.__file__).parent
            self.assertFalse(pack.lay_out(root, folder,
                                          {'A/Old.py': 'pack.py', 'B/Same.py': 'pack.py'}))
            self.assertFalse(pack.lay_out(root, folder,
                                          {'B/Same.py': 'pack.py', 'B/New.py': 'pack_test.py'}))
            left = sorted(p.relative_to(folder).as_posix()
                          for p in folder.rglob('*') if p.is_file())
            self.assertEqual(left, ['B/New.py', 'B/Same.py', 'Data/Compiled'])
            self.assertTrue(pack.lay_out(root, folder, {'Data/Compiled': 'pack.py'}))


if __name__ == '__main__':
    unittest.main()
