/*
 * Builds a figure from eggs and limbs on a small skeleton and moves it by code alone. On creation
 * it makes one scene object per bone, parents first, and a single skinned mesh whose weights refer
 * to the bones by number. From then on each late update sets the bones' angles and scales from the
 * clock, the time left to wave and the turn of the owner. The order of the Bone enum ties all this
 * together.
 */
namespace Tesmira.Workshop;

/// <summary>A small figure in a rabbit suit, built by code. It breathes, blinks, lets its ears trail, and waves when greeted.</summary>
internal sealed class Rabbit : Component
{
    private const string Suit = "#F3EEFB";
    private const string Pink = "#FFB9C9";
    private const string Skin = "#FFE2D2";
    private const string Hair = "#7B5A86";
    private const string Ink = "#2C2348";
    private const float WaveSeconds = 2.4f;

    private readonly Dictionary<Bone, SceneObject> _bones = [];
    /// <summary>
    /// Seconds left of the wave; 0 when the arm is at rest.
    /// </summary>
    private float _waving;
    private float _earTurn;
    private float _facing;

    /// <summary>
    /// The order matters. Parents stand before their children, a tip or hand right after the bone
    /// it hangs on, and a right bone two after its left twin, or one for the legs. The numbers are
    /// also the bone indices in the mesh.
    /// </summary>
    private enum Bone
    {
        Hips,
        Chest,
        Head,
        Eyes,
        LeftEar,
        LeftEarTip,
        RightEar,
        RightEarTip,
        LeftArm,
        LeftHand,
        RightArm,
        RightHand,
        LeftLeg,
        RightLeg,
    }

    protected override int LateOrder => 0;

    public void Wave() => _waving = WaveSeconds;

    protected override void OnCreate()
    {
        Vector3[] places = [.. Enum.GetValues<Bone>().Select(PlaceOf)];
        foreach (var bone in Enum.GetValues<Bone>())
        {
            // The parent must already be in the dictionary, which the order of the enum ensures.
            var parent = ParentOf(bone) is { } above ? _bones[above] : Owner;
            // Places are given in the figure's space, but a bone needs its distance from its
            // parent: the head at 0.57 on the chest at 0.36 gets 0.21.
            _bones[bone] = new SceneObject(bone.ToString(), parent)
            {
                LocalPosition = PlaceOf(bone) - (ParentOf(bone) is { } from ? PlaceOf(from) : Vector3.Zero),
            };
        }

        var renderer = Owner.Add<SkinnedRenderer>();
        renderer.Mesh = BuildMesh().Build(places);
        // Has to be in the same order as the places given to Build, as the weights pick both by
        // index. Bones are added in enum order and never removed.
        renderer.Bones = [.. _bones.Values];
        renderer.SharedMaterials = [new Material(Shader.Find("Engine/Toon")!)];
    }

    protected override void OnLate()
    {
        var now = (float)App.Time.Now;
        _waving = MathF.Max(0, _waving - App.Time.Delta);
        // Rises from 0 to 1 in the first quarter of a second and falls back in the last. With 2.3
        // s left of 2.4 it is 0.1 * 4 = 0.4. A greeting during a wave starts again from 0.
        var raised = MathF.Min(1, MathF.Min(_waving, WaveSeconds - _waving) * 4);

        var breath = MathF.Sin(now * 2.2f);
        _bones[Bone.Chest].LocalScale = new Vector3(1 + breath * 0.012f, 1 + breath * 0.018f, 1 + breath * 0.012f);
        _bones[Bone.Head].LocalAngles = new Vector3(breath * 1.2f, 0, MathF.Sin(now * 0.9f) * 2.5f + raised * 7);
        _bones[Bone.LeftArm].LocalAngles = new Vector3(0, 0, -8 + breath * 3);
        _bones[Bone.RightArm].LocalAngles = new Vector3(0, 0, 8 - breath * 3 - raised * 84);
        _bones[Bone.RightHand].LocalAngles = new Vector3(0, 0, raised * (-6 + MathF.Sin(now * 13) * 24));
        // Every 3.7 s the eyes are pressed flat for 0.12 s. Their bone stands at the height of
        // their middle, 0.735, so they close in place.
        _bones[Bone.Eyes].LocalScale = new Vector3(1, now % 3.7f < 0.12f ? 0.12f : 1, 1);
        TrailEars(breath);
    }

    /// <summary>The ears stay behind when the figure turns, and swing back.</summary>
    private void TrailEars(float breath)
    {
        var turned = Rotations.Difference(_facing, Owner.Angles.Y);
        _facing = Owner.Angles.Y;
        // The swing fades by the time passed, not by frames: about 37% is left after 0.2 s. A turn
        // of 10 degrees adds 8, and the limit keeps fast turns from bending the ears too far.
        _earTurn = float.Clamp(_earTurn * MathF.Exp(-5 * App.Time.Delta) + turned * 0.8f, -35, 35);
        foreach (var (ear, side) in new[] { (Bone.LeftEar, 1), (Bone.RightEar, -1) })
        {
            _bones[ear].LocalAngles = new Vector3(-4 + breath * 2, 0, _earTurn * 0.5f - side * 3);
            // The next bone is the tip. It adds its turn to that of the ear: a swing of 20 gives
            // the ear 10 and the tip 20 more.
            _bones[ear + 1].LocalAngles = new Vector3(10 + breath * 4, 0, _earTurn - side * 6);
        }
    }

    private static BlobMesh BuildMesh()
    {
        var mesh = new BlobMesh();
        mesh.Limb(new(0, 0.27f, 0), new(0, 0.5f, 0), 0.15f, 0.085f, Suit, (int)Bone.Hips, (int)Bone.Chest);
        mesh.Egg(new(0, 0.36f, 0.075f), new(0.085f, 0.1f, 0.075f), "#FFFFFF", (int)Bone.Chest);
        mesh.Egg(new(0, 0.26f, -0.15f), new(0.055f), "#FFFFFF", (int)Bone.Hips);
        mesh.Egg(new(0, 0.77f, -0.015f), new(0.262f, 0.242f, 0.232f), Suit, (int)Bone.Head);
        // Reaches forward to 0.238, past the hood's 0.217, but is narrower, so the face shows only
        // in front.
        mesh.Egg(new(0, 0.735f, 0.05f), new(0.205f, 0.178f, 0.188f), Skin, (int)Bone.Head);
        mesh.Egg(new(0, 0.672f, 0.2365f), new(0.013f, 0.007f, 0.006f), "#C0566B", (int)Bone.Head);
        // The further a tuft is from the middle, the further back it sits, following the round
        // head: x = -0.1 gives 0.204 - 0.034 = 0.17.
        foreach (var (x, y) in new[] { (-0.1f, 0.818f), (-0.035f, 0.834f), (0.045f, 0.832f), (0.11f, 0.814f) })
            mesh.Egg(new(x, y, 0.204f - x * x * 3.4f), new(0.05f, 0.036f, 0.035f), Hair, (int)Bone.Head);

        foreach (var side in new[] { 1, -1 })
        {
            var left = side == 1;
            mesh.Egg(new(side * 0.078f, 0.735f, 0.2215f), new(0.026f, 0.037f, 0.012f), Ink, (int)Bone.Eyes);
            // The shift of 0.009 isn't mirrored, so the light falls on both eyes from the same
            // side.
            mesh.Egg(new(side * 0.078f + 0.009f, 0.75f, 0.2325f), new(0.009f, 0.011f, 0.004f), "#FFFFFF", (int)Bone.Eyes);
            mesh.Egg(new(side * 0.128f, 0.686f, 0.189f), new(0.026f, 0.015f, 0.01f), Pink, (int)Bone.Head);

            var (ear, tip) = left ? (Bone.LeftEar, Bone.LeftEarTip) : (Bone.RightEar, Bone.RightEarTip);
            mesh.Limb(new(side * 0.1f, 0.97f, -0.02f), new(side * 0.14f, 1.25f, -0.03f), 0.052f, 0.044f, Suit, (int)ear, (int)tip);
            mesh.Limb(new(side * 0.103f, 1.01f, 0.012f), new(side * 0.138f, 1.22f, 0f), 0.03f, 0.024f, Pink, (int)ear, (int)tip);

            var (arm, hand) = left ? (Bone.LeftArm, Bone.LeftHand) : (Bone.RightArm, Bone.RightHand);
            mesh.Limb(new(side * 0.115f, 0.475f, 0), new(side * 0.235f, 0.32f, 0.02f), 0.046f, 0.042f, Suit, (int)arm, (int)hand);
            mesh.Egg(new(side * 0.252f, 0.298f, 0.024f), new(0.042f), Pink, (int)hand);

            var leg = (int)(left ? Bone.LeftLeg : Bone.RightLeg);
            // Both ends hang on the same bone, so a leg moves stiffly, without a knee.
            mesh.Limb(new(side * 0.075f, 0.22f, 0), new(side * 0.08f, 0.07f, 0), 0.066f, 0.056f, Suit, leg, leg);
            mesh.Egg(new(side * 0.083f, 0.043f, 0.035f), new(0.064f, 0.043f, 0.092f), "#FFFFFF", leg);
        }
        return mesh;
    }

    private static Bone? ParentOf(Bone bone) =>
        bone switch
        {
            Bone.Hips => null,
            Bone.Chest or Bone.LeftLeg or Bone.RightLeg => Bone.Hips,
            Bone.Head or Bone.LeftArm or Bone.RightArm => Bone.Chest,
            Bone.Eyes or Bone.LeftEar or Bone.RightEar => Bone.Head,
            _ => bone - 1,
        };

    /// <summary>
    /// Only the left side is listed. A right bone takes the place of its left twin with x negated:
    /// RightEar becomes (-0.1, 0.96, -0.02).
    /// </summary>
    private static Vector3 PlaceOf(Bone bone) =>
        bone switch
        {
            Bone.Hips => new(0, 0.26f, 0),
            Bone.Chest => new(0, 0.36f, 0),
            Bone.Head => new(0, 0.57f, 0),
            Bone.Eyes => new(0, 0.735f, 0.2f),
            Bone.LeftEar => new(0.1f, 0.96f, -0.02f),
            Bone.LeftEarTip => new(0.12f, 1.1f, -0.02f),
            Bone.LeftArm => new(0.115f, 0.475f, 0),
            Bone.LeftHand => new(0.175f, 0.4f, 0.01f),
            Bone.LeftLeg => new(0.075f, 0.22f, 0),
            _ => PlaceOf(bone - (bone == Bone.RightLeg ? 1 : 2)) * new Vector3(-1, 1, 1),
        };
}
