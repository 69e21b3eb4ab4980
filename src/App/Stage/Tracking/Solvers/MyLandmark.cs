namespace Tesmira.Features;

/// <summary>A point of a body or a hand in the engine's axes, and how sure the model is of it.</summary>
public readonly record struct MyLandmark(Vector3 Point, float Visibility = 0, float Presence = 0)
{
    /// <summary>The models' Y points down.</summary>
    public static MyLandmark FromGraph(Vector3 point, float visibility = 0, float presence = 0) =>
        new(point with { Y = -point.Y }, visibility, presence);

    public override string ToString() =>
        FormattableString.Invariant($"x:{Point.X:0.00}, y:{Point.Y:0.00}, z:{Point.Z:0.00}\nvisibility:{Visibility:0.00}, presence:{Presence:0.00}");
}

/// <summary>The 33 points of a body or the 21 of a hand, in the model's order. It never changes, so threads can share it.</summary>
public sealed record MyLandMarkList(IReadOnlyList<MyLandmark> LandmarkList)
{
    /// <summary>In metres.</summary>
    public MyLandMarkList(Landmarks.Pose pose)
        : this([.. pose.World.Select((point, i) => MyLandmark.FromGraph(point, pose.Visibility[i], pose.Presence[i]))]) { }

    /// <summary>In units of the image's width on all axes. Dividing Y by the height would distort the angles in a wide image.</summary>
    public MyLandMarkList(Landmarks.Hand hand, int imageWidth)
        : this([.. hand.Points.Select(point => MyLandmark.FromGraph(point / imageWidth))]) { }

    public MyLandmark this[int index] => LandmarkList[index];
}

/// <summary>The input of one solve of the body.</summary>
public readonly record struct MediaPipeHolisticLandmarkSet(
    MyLandMarkList? WorldPoseLandmarks,
    MyLandMarkList? LeftHandLandmarks,
    MyLandMarkList? RightHandLandmarks
)
{
    /// <summary>
    /// Takes over what an image shows. A body that is not seen keeps its last landmarks, and a hand does while its wrist is visible: kept any
    /// longer, they would lift the arm whenever the model takes something else for that wrist.
    /// </summary>
    public MediaPipeHolisticLandmarkSet Follow(Landmarks.LandmarkResult seen)
    {
        if (seen.Pose is not { } pose)
            return this;
        return new(
            new MyLandMarkList(pose),
            Hand(seen.LeftHand, Landmarks.Pose.LeftWrist, LeftHandLandmarks),
            Hand(seen.RightHand, Landmarks.Pose.RightWrist, RightHandLandmarks)
        );

        MyLandMarkList? Hand(Landmarks.Hand? hand, int wrist, MyLandMarkList? last) =>
            hand is not null ? new MyLandMarkList(hand, seen.Width)
            : pose.IsVisible(wrist) ? last
            : null;
    }
}
