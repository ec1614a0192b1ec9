"""The driver: rigid meshes on a skeleton, seated, with the origin between the hip joints.
Limbs point along their z."""
import math

from shapes import Model, capsule, loft, moved

SUIT, STRIPE, DARK, GLOVE = 'A81E1B', 'ECEAE4', '24262B', '62666E'
SHELL, VISOR = 'F5F3EE', '0A0C12'
UPPER_ARM, FOREARM, THIGH, SHIN = .29, .27, .43, .42
PHALANX = .026
FINGERS = ('Index', 'Middle', 'Ring', 'Little')
CURL = (34, 58, 48)  # degrees at each joint around the rim; VehicleView.yaml has the same


def helmet():
    """Rings of latitude around the head, drawn out into a chin bar below the visor."""
    sections = [(-.022, 0, 0, .02), (-.02, .088, .112, .026), (.005, .104, .130, .028),
                (.04, .112, .137, .024), (.072, .116, .135, .017), (.076, .114, .132, .015),
                (.105, .117, .134, .014), (.136, .113, .129, .012), (.14, .114, .132, .012),
                (.152, .110, .127, .010), (.18, .095, .110, .007), (.205, .070, .082, .004),
                (.222, .036, .043, .003), (.227, 0, 0, .003)]

    def colour(centre, ring, _):
        x, _, z = centre
        if ring < 1:
            return DARK
        if 4 <= ring <= 7 and z > .02:
            return DARK if ring in (4, 7) else VISOR
        if ring == 8 or ring > 8 and abs(math.atan2(x, abs(z))) < .4:
            return SUIT
        return DARK if ring == 1 else SHELL
    return loft(sections, colour, 24, upright=True)


def torso():
    sections = [(-.07, 0, 0), (-.05, .12, .08), (0, .15, .10), (.10, .155, .105, .005),
                (.19, .17, .115, .01), (.24, .178, .115, .01), (.30, .19, .10, .005),
                (.345, .17, .078), (.375, .075, .062), (.38, .058, .056), (.42, .052, .052),
                (.42, 0, 0)]

    def colour(centre, ring, _):
        is_harness = .05 < abs(centre[0]) < .115
        if ring >= 8 or is_harness:
            return DARK
        return STRIPE if ring == 4 else SUIT
    return loft(sections, colour, 20, .75, upright=True)


def glove():
    """The palm; the back of the hand is up."""
    sections = [(-.024, 0, 0), (-.018, .021, .017), (0, .03, .023), (.025, .039, .02),
                (.05, .044, .017), (.068, .045, .016), (.082, .043, .013), (.09, .034, .008),
                (.092, 0, 0)]

    def colour(centre, ring, _):
        return STRIPE if 2 <= ring <= 4 and centre[1] > .004 else GLOVE
    return loft(sections, colour, 14, .8)


def forearm():
    """A sleeve that ends in the glove's cuff."""
    sections = [(-.044, 0, 0), (-.036, .026, .026), (-.018, .04, .04), (0, .044, .044),
                (.07, .045, .045), (.17, .036, .036), (.18, .039, .039), (.195, .038, .038),
                (.24, .03, .029), (FOREARM, .027, .024), (FOREARM + .005, 0, 0)]
    return loft(sections, lambda _, ring, __: SUIT if ring < 5 else STRIPE if ring < 7 else GLOVE)


def boot():
    sections = [(-.07, 0, 0, -.03), (-.06, .032, .036, -.03), (-.02, .042, .052, -.018),
                (.05, .044, .04, -.03), (.13, .046, .026, -.044), (.18, .03, .018, -.05),
                (.195, 0, 0, -.052)]
    return loft(sections, lambda centre, *_: STRIPE if centre[1] < -.06 else DARK, 10, .7)


def striped(centre, ring, segment):
    return STRIPE if segment == 2 and ring >= 2 else SUIT


def add_hand(model, hand, side, phalanx):
    def finger(name, at, angles, curl):
        parent = model.bone(name, hand, at=at, angles=angles)
        for i, segment in enumerate(('Proximal', 'Intermediate', 'Distal')):
            parent = model.bone(segment, parent, phalanx, (0, 0, PHALANX if i else 0),
                                (curl[i], 0, 0))
    for i, name in enumerate(FINGERS):
        finger(name, (side * (i - 1.5) * .0215, 0, .082 - .0025 * (i - 1) ** 2), (0, 0, 0), CURL)
    finger('Thumb', (-side * .03, -.008, .024), (48, -side * 22, side * 100), (0, 22, 28))


def driver():
    model = Model()
    cloth, lacquer = model.material('suit', .9), model.material('helmet', .15)
    pelvis_shape = loft([(-.09, 0, 0), (-.075, .13, .08), (-.02, .17, .11), (.06, .16, .105),
                         (.12, .14, .09), (.13, 0, 0)], SUIT, 14, .8, upright=True)
    meshes = {name: model.solid(name, cloth, vertices) for name, vertices in dict(
        pelvis=moved(pelvis_shape, (0, 0, -.015)), torso=torso(), glove=glove(), boot=boot(),
        arm=capsule(UPPER_ARM, (.056, .054, .05, .045), striped),
        forearm=forearm(),
        thigh=capsule(THIGH, (.082, .08, .07, .058), striped),
        shin=capsule(SHIN - .02, (.057, .058, .048, .04), SUIT),
        phalanx=capsule(PHALANX, (.0108, .0104), GLOVE, 8)).items()}

    pelvis = model.bone('Pelvis', mesh=meshes['pelvis'])
    spine = model.bone('Spine', pelvis, meshes['torso'], (0, .10, -.02), (-12, 0, 0))
    model.bone('Head', spine, model.solid('helmet', lacquer, helmet()), (0, .39, .005), (12, 0, 0))
    for name, side in (('Left', -1), ('Right', 1)):
        arm = model.bone(name + 'Arm', spine, meshes['arm'], (side * .175, .305, .005), (45, 0, 0))
        elbow = model.bone('Elbow', arm, meshes['forearm'], (0, 0, UPPER_ARM), (-55, 0, 0))
        hand = model.bone('Hand', elbow, meshes['glove'], (0, 0, FOREARM), (0, 0, -side * 80))
        add_hand(model, hand, side, meshes['phalanx'])
        hips = model.bone(name + 'Hips', pelvis, meshes['thigh'], (side * .088, 0, 0), (-15, 0, 0))
        knee = model.bone('Knee', hips, meshes['shin'], (0, 0, THIGH), (45, 0, 0))
        model.bone('Foot', knee, meshes['boot'], (0, 0, SHIN), (-80, 0, 0))
    return model
