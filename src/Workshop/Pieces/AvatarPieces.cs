/*
 * Sets up workshop pieces that try out the local avatar's hair and emotes. Both hair pieces go
 * through Swing, which turns the head to and fro in each frame and writes the knobs' values to the
 * spring bones of that kind of hair, so a moved knob shows at once. The same knobs feed the line
 * to paste. The emote piece only adds steps that drive the app.
 */
using System.Globalization;
using Tesmira.Avatars;
using Tesmira.Content;

namespace Tesmira.Workshop;

/// <summary>How an avatar moves.</summary>
internal static class AvatarPieces
{
    /// <summary>The position in the update order after the pose, and before hair and clothes swing.</summary>
    private const int AfterPose = 15;

    [Piece("Avatar/Loose hair swings")]
    private static void LooseHair(Bench bench) => Swing(bench, nameof(HairSwing.Loose), HairSwing.Loose);

    [Piece("Avatar/Tied hair swings")]
    private static async Task Tails(Bench bench)
    {
        await bench.OpenAsync(WindowType.Closet);
        await bench.DoAsync("see SaveButton", "category Hair", "tap Ha0004_F001_TwinTails", "wears Ha0004");
        // Swing looks up the bones once, so the twin tails must be worn by now. Called earlier, it
        // would hold the bones of the hair worn before.
        Swing(bench, nameof(HairSwing.Tail), HairSwing.Tail);
    }

    /// <summary>An emote that is chosen in the circle, two that use all fingers, and a hop into the picture.</summary>
    [Piece("Avatar/Emotes")]
    private static void Emotes(Bench bench)
    {
        bench.Step(
            "Choose in the circle",
            () => bench.DoAsync("hold 250 300", "see ClosetIcon", "move 290 260 0.2", "see Light", "let-go", "gone ClosetIcon")
        );
        bench.Step("Victory", () => bench.DoAsync("camera LiveDefault", "emote 1072", "wait 3"));
        bench.Step("Wave", () => bench.DoAsync("emote 1073", "wait 3"));
        bench.Step("Hop into the picture", () => bench.DoAsync("camera Far", "base 1", "wait 1"));
    }

    /// <summary>
    /// The kind both picks the bones and becomes the property's name in the line to paste, so it
    /// must be the name of a HairSwing member.
    /// </summary>
    private static void Swing(Bench bench, string kind, HairSwing usual)
    {
        var stiffness = bench.Number("Stiffness", usual.Stiffness, 20, 2000);
        var drag = bench.Number("Drag", usual.Drag, 0.01f, 0.9f);
        var reach = bench.Number("Reach", usual.Reach, 5, 120);
        var shake = bench.Number("Shakes a second", 0.8f, 0, 3);
        var view = App.Scene.GetAll<AvatarModerator>().First(static avatar => avatar.AvatarType == AvatarType.Local).CharacterView;
        var head = view.GetTransform(Avatars.Bone.Head)!;
        // Compares two booleans: for Tail it keeps the bones below the head with "Tail" in their
        // name, for Loose those without.
        var locks = App
            .Scene.GetAll<SpringManager>()
            .SelectMany(static springs => springs.Bones)
            .Where(bone => bone.Bone.IsBelow(head) && bone.Bone.Name.Contains("Tail") == (kind == nameof(HairSwing.Tail)))
            .ToList();
        head.Each(Stage.Late, AfterPose)
            .TakeUntil(bench.Lifetime)
            .Subscribe(_ =>
            {
                // At 0.8 shakes a second, one swing to both sides takes 1.25 seconds and reaches
                // 35 degrees each way. At 0 the sine stays 0 and the head keeps its pose.
                var angle = MathF.Sin((float)App.Time.Now * shake.Value * MathF.Tau) * 35;
                head.Rotation = Rotations.FromAngles(0, angle, 0) * head.Rotation;
                foreach (var bone in locks)
                {
                    bone.StiffnessForce = stiffness.Value;
                    bone.DragForce = drag.Value;
                    bone.YAngleLimits = (-reach.Value, reach.Value);
                    bone.ZAngleLimits = (-reach.Value, reach.Value);
                }
            });
        // Reads the knobs when it is called, not now. The invariant culture keeps a point in the
        // drag, as a decimal comma would break the C# line.
        bench.LineToPaste = () =>
            (
                "src/Content/Avatars/Hair/HairSwing.cs",
                string.Create(
                    CultureInfo.InvariantCulture,
                    $"public static HairSwing {kind} => new(Stiffness: {stiffness.Value:0}, Drag: {drag.Value:0.###}f, Reach: {reach.Value:0});"
                )
            );
    }
}
