namespace Tesmira.Features;

/// <summary>Whose live it is, what it is called, and how it goes. As wide as its title, up to a limit.</summary>
public sealed class StreamingInfoUiToolKitLayerView : Component
{
    private const float WidestTitle = 164;

    [Authored]
    private readonly TextureImage _picture = null!;

    [Authored]
    private readonly TextGraphic _title = null!;

    [Authored]
    private readonly TextGraphic _likeCount = null!;

    [Authored]
    private readonly TextGraphic _viewCount = null!;

    [Inject]
    private readonly NetworkImageCacheService _networkImageCacheService = null!;

    public void UpdateTitle(string title)
    {
        _title.Text = title;
        var place = _title.Owner.Rect;
        place.SizeDelta = place.SizeDelta with { X = MathF.Min(MathF.Ceiling(_title.LayoutOf(title).Size.X), WidestTitle) };
    }

    public void UpdateLikeCount(int count) => _likeCount.Text = Format(count);

    public void UpdateViewCount(int count) => _viewCount.Text = Format(count);

    /// <summary>Who has no picture keeps the one of the template.</summary>
    public async Task UpdateUserIconAsync(string iconUrl)
    {
        if (iconUrl == "" || await _networkImageCacheService.GetCacheAsync(iconUrl, Lifetime) is not { } picture)
            return;
        _picture.Texture = picture;
        _picture.Owner.Active = true;
    }

    private static string Format(int count) => count.ToString("N0", Localizer.Culture);
}
