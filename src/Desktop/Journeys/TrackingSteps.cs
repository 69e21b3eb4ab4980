using Tesmira.Avatars;

namespace Tesmira.Desktop;

/// <summary>Journey steps that check how the avatar follows the camera, and choose the developers' trackers.</summary>
internal static class TrackingSteps
{
    private static AvatarTracker Tracker => App.Scene.Get<AvatarTracker>() ?? throw new InvalidOperationException("There is no stage.");

    /// <summary>The user's avatar; for a viewer, the broadcaster's.</summary>
    private static Animator Avatar => App.Scene.Get<ICharacterView>()?.Animator ?? throw new InvalidOperationException("No avatar is shown.");

    /// <summary>The tracker of this name follows a face; "idle" when none does.</summary>
    [Step("tracking")]
    public static Task Tracking(Journey journey, string name) =>
        journey.UntilAsync(() => Expect(Tracker.HasFace ? Tracker.TrackingSystemName : "idle", name, "tracker"));

    /// <summary>"open" or "closed".</summary>
    [Step("webcam")]
    public static Task Webcam(Journey journey, string state) =>
        journey.UntilAsync(() => Expect(App.CameraDevices.IsInUse ? "open" : "closed", state, "camera"));

    /// <summary>
    /// Waits until a measure of the avatar on the screen is between two values: "turn" of the head to the right and "nod" downwards in degrees,
    /// "hand" for how far the one on the right is above the hips, in metres.
    /// </summary>
    [Step("pose")]
    public static Task Pose(Journey journey, string measure, float least, float most) =>
        journey.UntilAsync(() =>
            Measure(measure) is var value && value >= least && value <= most
                ? true
                : throw new InvalidOperationException($"The {measure} is {value}.")
        );

    /// <summary>"auto" and "overlay" switch auto motion and the landmark overlay; "editor", "editor-body" and "camera" choose the tracker.</summary>
    [Step("tracker")]
    public static void Choose(string word)
    {
        if (word == "auto")
            Tracker.ToggleAutoMotion();
        else if (word == "overlay")
        {
            var overlay = Tracker.DebugWindow ?? throw new FormatException("This tracker has no overlay.");
            overlay.Active = !overlay.Active;
        }
        else
            Tracker.UseTracker(
                word switch
                {
                    "editor" => static () => new EditorFaceTracker(),
                    "editor-body" => static () => new EditorHolisticTracker(),
                    "camera" => null,
                    _ => throw new FormatException($"There is no tracker \"{word}\"."),
                }
            );
    }

    /// <summary>Moves the left hand of "editor-body" to a position in metres from the avatar's feet.</summary>
    [Step("reach")]
    public static void Reach(float x, float y, float z) => App.Scene.Get<IKTrackerDummy>()!.LeftHand.Handle!.LocalPosition = new Vector3(x, y, z);

    private static float Measure(string measure)
    {
        var head = Avatar.Bone(HumanBone.Head)!;
        var hips = Avatar.Bone(HumanBone.Hips)!;
        var nose = head.Up;
        return measure switch
        {
            "turn" => float.RadiansToDegrees(MathF.Atan2(nose.X, -nose.Z)),
            "nod" => float.RadiansToDegrees(MathF.Asin(-nose.Y)),
            "hand" => Avatar.Bone(HumanBone.LeftHand)!.Position.Y - hips.Position.Y,
            _ => throw new FormatException($"There is no measure \"{measure}\"."),
        };
    }

    private static bool Expect(string seen, string wanted, string what) =>
        seen == wanted ? true : throw new InvalidOperationException($"The {what} is {seen}.");
}
