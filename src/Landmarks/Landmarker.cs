namespace Tesmira.Landmarks;

/// <summary>What one image shows of a person; null for what is not seen.</summary>
public sealed record LandmarkResult(int Width, int Height, Face? Face, Pose? Pose = null, Hand? LeftHand = null, Hand? RightHand = null);

/// <summary>Finds a face, and if wanted the body and hands that belong to it. The constructor loads the models, which takes a while.</summary>
public sealed class Landmarker(string folder, bool withBody) : IDisposable
{
    private readonly FaceLandmarker _face = new(folder);
    private readonly PoseLandmarker? _pose = withBody ? new(folder) : null;
    private readonly HandLandmarker? _hands = withBody ? new(folder) : null;

    /// <summary>Kept while no face or body is found: a hand that passes before the face must not drop the other arm.</summary>
    private Pose? _lastPose;

    public LandmarkResult Find(Picture picture)
    {
        var face = _face.Find(picture);
        // Searching an empty room for a body would cost the most.
        if (face is null || _pose?.Find(picture) is not { } seen)
            return new LandmarkResult(picture.Width, picture.Height, face);
        var pose = _lastPose = seen.Follow(_lastPose);
        var wrists = (pose.IsVisible(Pose.LeftWrist) ? 1 : 0) + (pose.IsVisible(Pose.RightWrist) ? 1 : 0);
        var (left, right) = Assign(_hands!.Find(picture, wrists), pose);
        return new LandmarkResult(picture.Width, picture.Height, face, pose, left, right);
    }

    /// <summary>Each hand belongs to the nearer wrist, even when the arms are crossed.</summary>
    public static (Hand? Left, Hand? Right) Assign(IReadOnlyList<Hand> hands, Pose pose)
    {
        return hands switch
        {
            [var one] => Leftness(one) > 0 ? (one, null) : (null, one),
            [var one, var other] => Leftness(one) > Leftness(other) ? (one, other) : (other, one),
            _ => (null, null),
        };

        float Leftness(Hand hand) => Distance(hand, Pose.RightWrist) - Distance(hand, Pose.LeftWrist);
        float Distance(Hand hand, int wrist) => (hand.Points[0] - pose.Points[wrist]).AsVector2().Length();
    }

    public void Dispose()
    {
        _face.Dispose();
        _pose?.Dispose();
        _hands?.Dispose();
    }
}
