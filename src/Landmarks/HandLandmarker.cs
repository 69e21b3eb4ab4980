namespace Tesmira.Landmarks;

/// <summary>The 21 points of a hand in the picture's pixels, the wrist first, and a square around it.</summary>
public sealed record Hand(Vector3[] Points, Roi Roi);

/// <summary>Follows up to two hands from picture to picture.</summary>
public sealed class HandLandmarker(string folder) : IDisposable
{
    internal const string DetectorModel = "palm_detection_full";
    internal const string Model = "hand_landmark_full";
    private const int PointCount = 21;

    /// <summary>The palm detector costs more than everything else in a frame.</summary>
    private const int PicturesBetweenSearches = 6;

    /// <summary>The points that hardly move when fingers bend.</summary>
    private static readonly int[] Palm = [0, 1, 2, 3, 5, 6, 9, 10, 13, 14, 17, 18];
    private readonly Detector _detector = new(folder, DetectorModel, black: 0, strides: [8, 16, 16, 16]);
    private readonly Network _network = new(folder, Model, black: 0, "Identity", "Identity_1");
    private List<Hand> _last = [];
    private int _picturesToSearch;

    /// <param name="expected">While it has found fewer hands, it looks for more now and then.</param>
    public IReadOnlyList<Hand> Find(Picture picture, int expected)
    {
        var hands = new List<Hand>(2);
        foreach (var hand in _last)
            Measure(picture, hand.Roi, hands);
        _picturesToSearch--;
        if (_picturesToSearch <= 0 && hands.Count < expected)
        {
            _picturesToSearch = PicturesBetweenSearches;
            foreach (var palm in _detector.Detect(picture))
                Measure(picture, AroundPalm(palm), hands);
        }
        _last = hands;
        return hands;
    }

    public void Dispose()
    {
        _detector.Dispose();
        _network.Dispose();
    }

    private static Roi AroundPalm(Detection palm)
    {
        // The fingers reach far beyond the palm, so the square is moved towards them and made larger.
        var angle = Roi.AngleFromVertical(palm.Keys[0], palm.Keys[2]);
        return new Roi(palm.Center + new Vector2(MathF.Sin(angle), -MathF.Cos(angle)) * palm.Size.Y / 2, 2.6f * palm.Side, angle);
    }

    private void Measure(Picture picture, Roi roi, List<Hand> hands)
    {
        // So near to another, it would be the same hand again.
        if (hands.Count == 2 || hands.Exists(other => Vector2.Distance(other.Roi.Center, roi.Center) < 0.3f * roi.Size))
            return;
        _network.Run(picture, roi);
        // The model's own probability that the picture shows a hand.
        if (_network[1][0] < 0.5f)
            return;
        var points = _network.Points(0, PointCount, 3, roi);
        // The middle finger's knuckle counts as much as those of the index finger and the ring finger together.
        var knuckles = ((points[5] + points[13]) / 2 + points[9]) / 2;
        var angle = Roi.AngleFromVertical(points[0].AsVector2(), knuckles.AsVector2());
        hands.Add(new Hand(points, Roi.Around(Array.ConvertAll(Palm, index => points[index]), angle, 2, raise: 0.1f)));
    }
}
