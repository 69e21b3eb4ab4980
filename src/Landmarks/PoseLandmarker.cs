namespace Tesmira.Landmarks;

/// <summary>The 33 points of a body. Left and right are the person's own, unless the picture is mirrored.</summary>
/// <param name="Points">In the picture's pixels.</param>
/// <param name="World">In metres from between the hips, along the picture's axes.</param>
/// <param name="Visibility">How likely each is in the picture and not covered.</param>
/// <param name="Presence">How likely each is in the picture.</param>
public sealed record Pose(Vector3[] Points, Vector3[] World, float[] Visibility, float[] Presence)
{
    public const int PointCount = 33;
    public const int LeftWrist = 15;
    public const int RightWrist = 16;

    public bool IsVisible(int point) => Visibility[point] > 0.5f;

    /// <summary>
    /// Where each point is and whether it is visible, as an average of the last pictures: a wrist that the model hardly sees is guessed anew in
    /// each of them. A picture that shows the point plainly counts nearly alone, so that the avatar waves at once.
    /// </summary>
    /// <param name="last">Null if no picture has shown a body yet.</param>
    public Pose Follow(Pose? last)
    {
        // For an arm below the picture the model imagines a raised hand. It calls that visible, but hardly present.
        float[] seen = [.. Visibility.Zip(Presence, Math.Min)];
        // 0.2 up to a visibility of 0.8, then steeply more: 0.7 at 0.95.
        var shares = Array.ConvertAll(seen, visibility => Math.Max(0.2f, MathF.Pow(visibility, 7)));
        return this with
        {
            Points = [.. Points.Select((point, i) => Vector3.Lerp(last?.Points[i] ?? point, point, shares[i]))],
            Visibility = [.. seen.Select((visibility, i) => float.Lerp(last?.Visibility[i] ?? 0, visibility, shares[i]))],
        };
    }
}

/// <summary>Follows one body from picture to picture; the detector runs only while there is none.</summary>
public sealed class PoseLandmarker(string folder) : IDisposable
{
    internal const string DetectorModel = "pose_detection";
    internal const string Model = "pose_landmark_full";

    /// <summary>X, Y, Z, visibility and presence.</summary>
    private const int Stride = 5;
    private readonly Detector _detector = new(folder, DetectorModel, black: -1, strides: [8, 16, 32, 32, 32]);
    private readonly Network _network = new(folder, Model, black: 0, "Identity", "Identity_1", "Identity_4");
    private Roi? _roi;

    public Pose? Find(Picture picture)
    {
        if (_roi is null && _detector.Detect(picture) is [var person, ..])
            _roi = Around(person.Keys[0], person.Keys[1]);
        if (_roi is not { } roi)
            return null;
        _network.Run(picture, roi);
        _roi = null;
        if (_network[1][0] < 0.5f)
            return null;

        // Two more points tell where to look in the next picture.
        var points = _network.Points(0, Pose.PointCount + 2, Stride, roi);
        _roi = Around(points[^2].AsVector2(), points[^1].AsVector2());
        var pose = new Pose(points[..^2], new Vector3[Pose.PointCount], new float[Pose.PointCount], new float[Pose.PointCount]);
        var values = _network[0];
        var world = _network[2];
        for (var i = 0; i < Pose.PointCount; i++)
        {
            pose.World[i] = Vector3.Transform(new Vector3(world[(3 * i)..]), Matrix4x4.CreateRotationZ(roi.Angle));
            pose.Visibility[i] = Network.Sigmoid(values[Stride * i + 3]);
            pose.Presence[i] = Network.Sigmoid(values[Stride * i + 4]);
        }
        return pose;
    }

    public void Dispose()
    {
        _detector.Dispose();
        _network.Dispose();
    }

    /// <summary>The second point lies on a circle around the whole body. The square is a quarter wider than that.</summary>
    private static Roi Around(Vector2 hips, Vector2 top) => new(hips, 2.5f * Vector2.Distance(hips, top), Roi.AngleFromVertical(hips, top));
}
