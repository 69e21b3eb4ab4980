namespace Tesmira.Features;

/// <summary>Up to four faces in one square: a whole, two halves, a half and two quarters, or four quarters.</summary>
public sealed class SplitPortrait : Component
{
    public const int MaxFaces = 4;

    private const float LoadTimeoutSeconds = 3;

    [Authored(Count = MaxFaces)]
    private readonly List<TextureImage> _tiles = [];

    /// <summary>Four faces go around from the upper left; otherwise they fill one column after the other.</summary>
    [Authored]
    private readonly bool _clockwise;

    [Inject]
    private readonly NetworkImageCacheService _networkImageCacheService;

    private string[] _latest = [];

    /// <summary>Waits a few seconds for all images, then shows those that have loaded and adds the rest later. The last call wins.</summary>
    public async Task ShowAsync(IEnumerable<string> urls)
    {
        string[] faceUrls = [.. urls.Take(MaxFaces)];
        if (faceUrls.SequenceEqual(_latest))
            return;

        _latest = faceUrls;
        Task<ImageTexture?>[] faces =
        [
            .. faceUrls.Select(async url => url == "" ? null : await _networkImageCacheService.GetCacheAsync(url, Lifetime)),
        ];
        await Task.WhenAll(faces).Within(LoadTimeoutSeconds, Lifetime);
        while (_latest == faceUrls && !Lifetime.IsCancellationRequested)
        {
            Show(faces);
            var pending = Array.FindAll(faces, static face => !face.IsCompleted);
            if (pending.Length == 0)
                return;
            await Task.WhenAny(pending);
        }
    }

    private void Show(Task<ImageTexture?>[] faces)
    {
        foreach (var (i, tile) in _tiles.Index())
        {
            tile.Texture = faces.ElementAtOrDefault(i) is { IsCompletedSuccessfully: true } face ? face.Result : null;
            tile.Owner.Active = tile.Texture != null;
            if (tile.Owner.Active)
                Place(tile, i, faces.Length);
        }
    }

    private void Place(TextureImage tile, int index, int count)
    {
        var isHigh = count <= 2 || (count == 3 && index == 0);
        var (column, row) = (count, index) switch
        {
            (_, 0) => (0, 1),
            (4, 1) when !_clockwise => (0, 0),
            (4, 2) when !_clockwise => (1, 1),
            (4, 3) when _clockwise => (0, 0),
            (_, 1) => (1, 1),
            _ => (1, 0),
        };
        var rect = tile.Owner.Rect;
        rect.AnchorMin = new Vector2(column, isHigh ? 0 : row) / 2;
        rect.AnchorMax = rect.AnchorMin + new Vector2(count == 1 ? 1 : 0.5f, isHigh ? 1 : 0.5f);

        // A half shows the middle of the face.
        tile.Part = isHigh && count > 1 ? new Rect(0.25f, 0, 0.5f, 1) : new Rect(0, 0, 1, 1);
    }
}
