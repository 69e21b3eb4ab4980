namespace Tesmira.Landmarks;

/// <summary>The face mesh with irises in the picture's pixels, deeper points with a larger Z, and a square around it.</summary>
public sealed record Face(Vector3[] Points, Roi Roi);

/// <summary>Follows one face from frame to frame; the detector runs only while there is none.</summary>
public sealed class FaceLandmarker(string folder) : IDisposable
{
    public const int PointCount = 478;
    internal const string DetectorModel = "face_detection_short_range";
    internal const string Model = "face_landmark_with_attention";

    /// <summary>The picture for the model is this many times the size of the face.</summary>
    private const float Margin = 1.5f;

    // Points of the mesh.
    private const int RightEyeCorner = 33;
    private const int LeftEyeCorner = 263;

    private readonly Detector _detector = new(folder, DetectorModel, black: -1, strides: [8, 16, 16, 16]);
    private readonly Network _mesh = new(folder, Model, black: 0, "points", "conv_faceflag");
    private Face? _last;

    public Face? Find(Picture picture)
    {
        if (_last is not null)
            _last = Measure(picture, _last.Roi);
        _last ??= Detect(picture);
        return _last;
    }

    public void Dispose()
    {
        _detector.Dispose();
        _mesh.Dispose();
    }

    private Face? Detect(Picture picture) =>
        _detector.Detect(picture) is [var face, ..]
            ? Measure(picture, new Roi(face.Center, Margin * face.Side, Roi.AngleFromHorizontal(face.Keys[0], face.Keys[1])))
            : null;

    private Face? Measure(Picture picture, Roi roi)
    {
        _mesh.Run(picture, roi);
        // How sure the model is that it sees a face: 0 stands for one half.
        if (_mesh[1][0] < 0)
            return null;
        var points = _mesh.Points(0, PointCount, 3, roi);
        return new Face(
            points,
            Roi.Around(points, Roi.AngleFromHorizontal(points[RightEyeCorner].AsVector2(), points[LeftEyeCorner].AsVector2()), Margin)
        );
    }
}
