namespace Tesmira.Landmarks;

/// <summary>A box in the picture's pixels, and key points whose meaning depends on the model.</summary>
internal sealed record Detection(Vector2 Center, Vector2 Size, Vector2[] Keys)
{
    public float Side => Math.Max(Size.X, Size.Y);
}

/// <summary>A single-shot detector: finds faces, palms or people anywhere in a picture.</summary>
internal sealed class Detector : IDisposable
{
    private const int AnchorsPerLayer = 2;

    /// <summary>Boxes that share more than this part of their area show the same thing.</summary>
    private const float SameThingOverlap = 0.3f;
    private readonly Network _network;
    private readonly Vector2[] _anchors;

    /// <param name="strides">Of the model's layers, in pixels.</param>
    public Detector(string folder, string model, float black, params int[] strides)
    {
        _network = new Network(folder, model, black);
        _anchors =
        [
            .. from layers in strides.CountBy(stride => stride)
            let cells = _network.Side / layers.Key
            from cell in Enumerable.Range(0, cells * cells)
            from anchor in Enumerable.Repeat(new Vector2(cell % cells + 0.5f, cell / cells + 0.5f) * layers.Key, AnchorsPerLayer * layers.Value)
            select anchor,
        ];
    }

    /// <summary>The most certain first. Boxes that overlap are averaged by their scores, which is steadier than taking the best.</summary>
    public List<Detection> Detect(Picture picture)
    {
        _network.Run(picture, picture.Whole);
        // Some models give the boxes first, others the scores.
        var scoresIndex = _network[0].Length == _anchors.Length ? 0 : 1;
        var scores = _network[scoresIndex];
        var stride = _network[1 - scoresIndex].Length / _anchors.Length;
        var candidates = new List<(float Score, Detection Box)>();
        for (var i = 0; i < scores.Length; i++)
            // The sigmoid has not been applied yet: 0 stands for a score of one half.
            if (scores[i] > 0)
                candidates.Add((Network.Sigmoid(scores[i]), Decode(_network[1 - scoresIndex].Slice(i * stride, stride), _anchors[i], picture.Whole)));

        var found = new List<Detection>();
        while (candidates.Count > 0)
        {
            var best = candidates.MaxBy(candidate => candidate.Score).Box;
            var same = candidates.FindAll(candidate => candidate.Box == best || Overlap(best, candidate.Box) > SameThingOverlap);
            candidates.RemoveAll(same.Contains);
            found.Add(new Detection(Mean(box => box.Center), Mean(box => box.Size), [.. best.Keys.Select((_, key) => Mean(box => box.Keys[key]))]));

            Vector2 Mean(Func<Detection, Vector2> value) =>
                same.Aggregate(Vector2.Zero, (sum, candidate) => sum + candidate.Score * value(candidate.Box))
                / same.Sum(candidate => candidate.Score);
        }
        return found;
    }

    public void Dispose() => _network.Dispose();

    private Detection Decode(ReadOnlySpan<float> values, Vector2 anchor, Roi roi)
    {
        var toPicture = roi.FromCrop(_network.Side);
        var keys = new Vector2[values.Length / 2 - 2];
        for (var key = 0; key < keys.Length; key++)
            keys[key] = Vector2.Transform(anchor + new Vector2(values[(4 + 2 * key)..]), toPicture);
        return new Detection(Vector2.Transform(anchor + new Vector2(values), toPicture), new Vector2(values[2..]) * roi.Size / _network.Side, keys);
    }

    /// <summary>Intersection over union.</summary>
    private static float Overlap(Detection a, Detection b)
    {
        var shared = Vector2.Min(a.Center + a.Size / 2, b.Center + b.Size / 2) - Vector2.Max(a.Center - a.Size / 2, b.Center - b.Size / 2);
        var area = Math.Max(shared.X, 0) * Math.Max(shared.Y, 0);
        return area / (a.Size.X * a.Size.Y + b.Size.X * b.Size.Y - area);
    }
}
