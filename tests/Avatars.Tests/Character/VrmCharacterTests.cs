/*
 * Checks that a foreign VRM file becomes a character that behaves like the program's own. Stranger
 * builds a small humanoid from scene objects, Write turns it into file bytes with the VRM
 * extension added, and Create loads those bytes through the factory. The tests then compare poses
 * with a built-in avatar, read blend shape weights, draw the face into a picture, or expect the
 * load to fail. The numbers expected of faces depend on the shapes and weights that Stranger
 * declares, so the two must change together.
 */
using System.Text.Json.Nodes;
using Engine;

namespace Tesmira.Avatars;

public sealed class VrmCharacterTests
{
    /// <summary>
    /// Every face weight that the tests use, at zero. Tests copy this before setting a few, so the
    /// shared dictionary stays as it is.
    /// </summary>
    private static readonly Dictionary<string, float> Weights =
        "eyeLookUp_L eyeLookUp_R eyeLookDown_L eyeLookDown_R eyeLookIn_L eyeLookIn_R eyeLookOut_L eyeLookOut_R eyeBlink_L eyeBlink_R jawOpen"
            .Split(' ')
            .ToDictionary(name => name, _ => 0f);

    [Fact]
    public void A_VRM_character_with_other_bones_moves_like_our_own()
    {
        using var room = new DressingRoom();
        using var own = room.Dress(DressingRoom.Look("F001", ""))!;
        using var vrm = Create(room, Stranger());
        var ours = own.CharacterView!;
        var theirs = (ICharacterView)vrm.CharacterView!;
        // Hands at rest move now and then, and our own character has stood there for as long as the file took.
        foreach (var view in new ICharacterView[] { ours, theirs })
            view.Animator.Play("Standby");
        room.App.Seconds(1);

        // Both stand in the same animation, arms down, and look the same way.
        AssertSameDirections(ours, theirs, 8);
        // Stranger puts the left arm at positive X, so finding it at the smaller X shows that
        // loading has turned the character round.
        Assert.True(theirs.GetTransform(Bone.LeftArm)!.Position.X < theirs.GetTransform(Bone.RightArm)!.Position.X);

        // A tracked arm goes up on both, however its bone is turned.
        foreach (var view in new ICharacterView[] { ours, theirs })
        {
            var arm = view.GetSkeleton().GetBone(Bone.LeftArm)!;
            // Both arms start from their default before the same overwrite, so what the animation
            // left behind cannot differ between them.
            arm.ResetDefault();
            arm.ApplyRotationOverwrite(Rotations.FromAngles(20, -35, 50));
        }
        AssertSameDirections(ours, theirs, 12);

        // Whoever measures them upright brings a bone back to rest that somebody else has turned.
        var neck = theirs.GetTransform(Bone.Neck)!;
        var rest = neck.LocalRotation;
        neck.LocalRotation = Rotations.FromAngles(30, 0, 0) * rest;
        theirs.GetSkeleton().GetBone(Bone.Neck)!.Restore();
        Assert.Equal(0, neck.LocalRotation.AngleTo(rest), 0.1f);

        // So does one that full motion writes to the animator's bones.
        foreach (var view in new ICharacterView[] { ours, theirs })
        {
            // This writes to the animator's bone, which need not be the one on show.
            // FollowAnimatorBones carries the rotation over to the bones that GetTransform
            // returns, and those are what the next check compares.
            view.Animator.Bone(HumanBone.LeftUpperArm)!.LocalRotation = Rotations.FromAngles(0, 60, -40);
            view.FollowAnimatorBones();
        }
        AssertSameDirections(ours, theirs, 8);

        // The mouth point must hang from the head bone of the file itself, or whatever is worn
        // there would not follow the visible head.
        var carrier = theirs.GetTransform(Bone.AccMouth)!.Parent!;
        Assert.Equal("J_head", carrier.Name);

        // Hats and masks sit in the same places, though these points come with our own hair and eyes.
        foreach (var name in (string[])["FrontCenterHair", "FrontLeftHair", "BackCenterHair", "BackRightHair", "CenterEye"])
            Assert.Equal(0, Vector3.Distance(FromMouth(ours, name), FromMouth(theirs, name)), 0.005f);

        // Measures a point in the space of the mouth point, so a different height or place of the
        // two characters drops out.
        static Vector3 FromMouth(ICharacterView view, string name) =>
            Vector3.Transform(view.Transform.FindDeep("ACC_" + name)!.Position, view.GetTransform(Bone.AccMouth)!.WorldToLocal);
    }

    [Fact]
    public void A_face_that_can_only_close_both_eyes_does_so_halfway_for_one()
    {
        using var room = new DressingRoom();
        using var vrm = Create(room, Stranger());
        var face = vrm.CharacterView!.GetFaceExpressionChanger();
        var shown = vrm.CharacterView.Transform.GetBelow<SkinnedRenderer>()!;
        // A curve with slope 1 from (0, 0) to (1, 1) returns its input, so the weights below
        // arrive unchanged.
        var straight = new Curve(new CurveKey(0, 0, 1, 1), new CurveKey(1, 1, 1, 1));

        face.SetExpressionBlendShapes(new Dictionary<string, float>(Weights) { ["eyeBlink_L"] = 1, ["jawOpen"] = 0.5f }, straight, straight);
        // The file has one shape for both lids with a weight of 80. One eye closed out of two is
        // half of that, 40. The jaw is binary, and 0.5 still counts as off.
        Assert.Equal((40f, 0f), (shown.GetBlendShape("lids"), shown.GetBlendShape("jaw")));
        face.SetExpressionBlendShapes(new Dictionary<string, float>(Weights) { ["jawOpen"] = 0.6f }, straight, straight);
        // Just above half, at 0.6, the binary jaw jumps to its full 100. The lids return to 0
        // because this call hands in eyeBlink_L as 0 again.
        Assert.Equal((0f, 100f), (shown.GetBlendShape("lids"), shown.GetBlendShape("jaw")));

        // The left eye looks outwards, the right one inwards.
        face.SetExpressionBlendShapes(new Dictionary<string, float>(Weights) { ["eyeLookOut_L"] = 1, ["eyeLookIn_R"] = 0.5f }, straight, straight);
        // Both eyes look to the left, one by 1 and the other by 0.5. The single shape for that
        // side gets their mean, 0.75 * 100 = 75.
        Assert.Equal((75f, 0f), (shown.GetBlendShape("left"), shown.GetBlendShape("right")));
    }

    /// <summary>
    /// The cases fail at different depths: bytes that are no model, a model without the VRM
    /// extension, and a VRM extension that names no bones.
    /// </summary>
    [Theory]
    [InlineData("nothing", "not a model")]
    [InlineData("plain", "{}")]
    [InlineData("nobody", """{"VRM":{"humanoid":{"humanBones":[]}}}""")]
    public void An_invalid_VRM_file_is_refused_and_leaves_no_objects_behind(string kind, string extensions)
    {
        using var room = new DressingRoom();
        var file = kind == "nothing" ? "not a model"u8.ToArray() : Write(new SceneObject("Box"), _ => JsonNode.Parse(extensions)!.AsObject());
        Assert.Throws<InvalidDataException>(() => Create(room, file));
        room.App.Frames();
        // Write has already destroyed the box it saved, so a root found here could only come from
        // the failed load.
        Assert.Empty(App.Scene.Roots);
    }

    /// <summary>
    /// Each case gives the material's properties, then the colour in the middle of the face and the
    /// colour beside it. A plain MToon surface is black without light, glow adds green, an unlit
    /// one keeps its red, and an outline shows blue beside the sphere.
    /// </summary>
    [Theory]
    [InlineData("""{"shader":"VRM/MToon"}""", "0 0 0", "none")]
    [InlineData("""{"shader":"VRM/MToon","vectorProperties":{"_EmissionColor":[0,1,0,1]}}""", "0 255 0", "none")]
    [InlineData("""{"shader":"VRM/UnlitTexture","vectorProperties":{"_Color":[1,0,0,1]}}""", "255 0 0", "none")]
    [InlineData(
        """{"floatProperties":{"_OutlineWidthMode":1,"_OutlineWidth":20},"vectorProperties":{"_OutlineColor":[0,0,1,1]}}""",
        "0 0 0",
        "0 0 255"
    )]
    public void In_the_dark_a_surface_shows_the_glow_and_the_outline_that_its_file_gives_it(string material, string middle, string beside)
    {
        using var room = new DressingRoom();
        using var vrm = Create(room, Stranger(material));
        var face = vrm.CharacterView!.Transform.GetBelow<SkinnedRenderer>()!;
        // Without light a lit surface adds nothing, so what remains in the picture is glow, unlit
        // colour or outline.
        App.Graphics.LightColor = Color.Black;
        var camera = new SceneObject("Camera") { Position = face.Owner.Position - 3 * Vector3.UnitZ }.Add<Camera>();
        // The camera is drawn by hand into the target below, so it must not also take part in
        // ordinary frames.
        camera.Enabled = false;
        camera.OrthographicSize = 1;
        camera.Clear = CameraClear.Color;
        camera.Background = Color.Clear;
        var target = new RenderTarget(100, 100, 24);
        var picture = new ImageTexture(100, 100);
        App.Graphics.Draw(camera, target);
        picture.ReadFrom(target, new Rect(0, 0, 100, 100));

        // Pixel 50 lies on the sphere. Pixel 80 lies past its edge, where only an outline can
        // leave a colour.
        Assert.Equal((middle, beside), (At(50), At(80)));

        // Reads a pixel of row 50 at four bytes each, so x = 80 starts at byte (5000 + 80) * 4 =
        // 20320. The background is clear, so an alpha of 0 means that nothing was drawn there.
        string At(int x) => picture.Pixels.Slice((50 * 100 + x) * 4, 4) is [var r, var g, var b, > 0] ? $"{r} {g} {b}" : "none";
    }

    /// <summary>
    /// Runs the app until the load is done. A failure reaches the caller as the loader's own
    /// exception, which the test of invalid files relies on.
    /// </summary>
    private static VrmCharacterViewLoadContext Create(DressingRoom room, byte[] file) =>
        room.App.Finish(
            new VrmCharacterViewFactory(new DebugPerformanceConfig()).CreateCharacterViewAsync(
                new VrmAvatarInfo("anna", Original.F001, file),
                default
            )
        );

    /// <summary>
    /// Compares where limbs point, from joint to joint, and not the rotations of bones, since the
    /// two skeletons have different axes at rest. The tolerance is in degrees.
    /// </summary>
    private static void AssertSameDirections(ICharacterView ours, ICharacterView theirs, float tolerance)
    {
        foreach (
            var (from, to) in new[]
            {
                (Bone.LeftArm, Bone.LeftForeArm),
                (Bone.RightForeArm, Bone.RightHand),
                (Bone.LeftUpLeg, Bone.LeftLeg),
                (Bone.Neck, Bone.Head),
            }
        )
        {
            var own = Direction(ours, from, to);
            var other = Direction(theirs, from, to);
            Assert.True(
                float.RadiansToDegrees(MathF.Acos(Math.Min(1, Vector3.Dot(own, other)))) < tolerance,
                $"{from} points along {own} on ours and along {other} on theirs."
            );
        }
    }

    private static Vector3 Direction(ICharacterView view, string from, string to) =>
        Vector3.Normalize(view.GetTransform(to)!.Position - view.GetTransform(from)!.Position);

    /// <summary>A character that faces the other way and has other names and rotations of bones, and neither fingers nor springs.</summary>
    private static byte[] Stranger(string material = "{}")
    {
        var root = new SceneObject("Stranger");
        var hips = Add("hips", root, new(0, 0.9f, 0));
        var chest = Add("chest", Add("spine", hips, new(0, 1, 0)), new(0, 1.15f, 0));
        var head = Add("head", Add("neck", chest, new(0, 1.4f, 0)), new(0, 1.5f, 0));
        foreach (var (side, x) in new[] { ("left", 1), ("right", -1) })
        {
            var arm = Add(side + "UpperArm", chest, new(x * 0.15f, 1.3f, 0));
            Add(side + "Hand", Add(side + "LowerArm", arm, new(x * 0.4f, 1.3f, 0)), new(x * 0.65f, 1.3f, 0));
            Add(
                side + "Foot",
                Add(side + "LowerLeg", Add(side + "UpperLeg", hips, new(x * 0.1f, 0.85f, 0)), new(x * 0.1f, 0.45f, 0)),
                new(x * 0.1f, 0.05f, 0)
            );
        }
        var mesh = Mesh.Primitive(MeshShape.Sphere).Copy();
        // The order sets the indices 0 to 3 that the blend shape groups below refer to. The shapes
        // move no vertex, as the tests read only their weights.
        foreach (var shape in new[] { "lids", "jaw", "left", "right" })
            mesh.BlendShapes.Add(new Mesh.BlendShape(shape, new Vector3[mesh.Positions.Length], new Vector3[mesh.Positions.Length]));
        var face = new SceneObject("Face", head).Add<SkinnedRenderer>();
        face.Mesh = mesh;
        face.SharedMaterials = [new Material(Shader.Find("Engine/Unlit")!)];
        return Write(
            root,
            model => new JsonObject
            {
                ["VRM"] = new JsonObject
                {
                    ["humanoid"] = new JsonObject
                    {
                        ["humanBones"] = new JsonArray([.. model.Nodes.Index().Where(node => node.Item.Name.StartsWith("J_")).Select(Bone)]),
                    },
                    ["materialProperties"] = new JsonArray(JsonNode.Parse(material)),
                    ["blendShapeMaster"] = new JsonObject
                    {
                        ["blendShapeGroups"] = new JsonArray(
                            Shape("blink", 0, 80, isBinary: false),
                            Shape("a", 1, 100, isBinary: true),
                            Shape("lookleft", 2, 100, isBinary: false),
                            Shape("lookright", 3, 100, isBinary: false),
                            Shape("joy", 7, 100, false)
                        ),
                    },
                },
            }
        );

        static SceneObject Add(string bone, SceneObject parent, Vector3 position)
        {
            // The parent is given first, so Position is a place in the world. The bone is turned
            // before it has children, and each child is then put at its own world position, so odd
            // rotations do not move the joints.
            var boneObject = new SceneObject("J_" + bone, parent) { Position = position };
            boneObject.Rotation = Rotations.FromAngles(bone.Length * 40, 10, bone.Length * 25);
            return boneObject;
        }

        // Cuts the "J_" off to get the VRM bone name and pairs it with the index of the node.
        // Within Stranger this function hides the class Bone.
        static JsonNode Bone((int Index, SceneObject Item) node) => new JsonObject { ["bone"] = node.Item.Name[2..], ["node"] = node.Index };

        static JsonNode Shape(string preset, int index, float weight, bool isBinary) =>
            new JsonObject
            {
                ["presetName"] = preset,
                ["isBinary"] = isBinary,
                ["binds"] = new JsonArray(
                    new JsonObject
                    {
                        ["mesh"] = 0,
                        ["index"] = index,
                        ["weight"] = weight,
                    }
                ),
            };
    }

    /// <summary>
    /// Saves the objects as a model file. The extension is built by a callback because it needs the
    /// node indices, which exist only once the model has been made from the objects.
    /// </summary>
    private static byte[] Write(SceneObject root, Func<ModelFile, JsonObject> extensions)
    {
        var model = ModelFile.Of(root);
        model.Json["extensions"] = extensions(model);
        // Task.Run starts the work without this thread's synchronization context, so blocking on
        // the result cannot hold up a continuation that waits for this thread.
        var file = Task.Run(() => model.WriteAsync()).Result;
        // The source objects go at once, so the scene afterwards holds only what a loader creates.
        root.DestroyNow();
        return file;
    }
}
