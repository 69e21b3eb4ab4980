/*
 * Writes each value it is handed straight into the panel's graphics and keeps no copy; the owner's
 * picture alone is awaited, through the image cache.
 */
namespace Tesmira.Features;

/// <summary>Whose live it is, what it is called, and how it goes. As wide as its title, up to a limit.</summary>
public sealed class StreamingInfoUiToolKitLayerView : Component
{
    private const float WidestTitle = 210;

    [Authored]
    private readonly TextureImage _picture;

    [Authored]
    private readonly SceneObject _nobody;

    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly SceneObject _heart;

    [Authored]
    private readonly TextGraphic _likeCount;

    [Authored]
    private readonly TextGraphic _viewCount;

    [Inject]
    private readonly NetworkImageCacheService _networkImageCacheService;

    public void UpdateTitle(string title)
    {
        _title.Text = title;
        var place = _title.Owner.Rect;
        // The measured width is rounded up so that no fraction cuts the last letter, then capped:
        // 120.3 gives 121, 300 gives 210.
        place.SizeDelta = place.SizeDelta with { X = MathF.Min(MathF.Ceiling(_title.LayoutOf(title).Size.X), WidestTitle) };
    }

    public void UpdateLikeCount(int count)
    {
        _likeCount.Text = Format(count);
        // A new count may come while the heart still swings; without the stop and the reset, the
        // next punch would start from a swollen scale.
        _heart.KillTweens();
        _heart.LocalScale = Vector3.One;
        _heart.PunchScale(new Vector3(0.4f), 0.4f, swings: 1);
    }

    public void UpdateViewCount(int count) => _viewCount.Text = Format(count);

    public async Task UpdateUserIconAsync(string iconUrl)
    {
        var picture = iconUrl == "" ? null : await _networkImageCacheService.GetCacheAsync(iconUrl, Lifetime);
        _picture.Texture = picture;
        // Follows the texture just set, so picture and empty mark are never shown together.
        _nobody.Active = picture == null;
    }

    private static string Format(int count) => count.ToString("N0", Localizer.Culture);
}
