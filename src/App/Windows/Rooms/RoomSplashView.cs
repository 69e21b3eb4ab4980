/*
 * Shows loading progress as a bar and a percentage over a background picture. SetProgress animates
 * Width, whose setter keeps bar and text in step. The picture is loaded separately, once, when the
 * component starts.
 */
namespace Tesmira.Features;

/// <summary>Covers the view while a room loads.</summary>
public sealed class RoomSplashView : Component, IShowsWait
{
    private readonly AssetBundleMemoryUnLoader _unLoader = new();

    [Authored("Fill")]
    private readonly SceneObject _progressMask;

    [Authored]
    private readonly TextGraphic _progressText;

    [Authored]
    private readonly SceneObject _imageParent;

    [Inject]
    private readonly Container _container;

    bool IShowsWait.FillsWindow => true;

    /// <summary>
    /// The parent's width counts as 100%, so the mask needs a parent.
    /// </summary>
    private float MaxWidth => _progressMask.Parent!.Rect.SizeDelta.X;

    private float Width
    {
        get => _progressMask.Rect.SizeDelta.X;
        set
        {
            _progressMask.Rect.SizeDelta = _progressMask.Rect.SizeDelta with { X = value };
            _progressText.Text = Localizer.FormatPercent(value / MaxWidth);
        }
    }

    public void SetProgress(float progress)
    {
        // The old tween must stop, or two would set Width at once. With a parent 400 wide,
        // progress 0.25 moves the bar from its current width to 100 and the text to 25%.
        _progressMask.KillTweens();
        Tween.Value(Width, MaxWidth * progress, 0.5f, width => Width = width).BoundTo(_progressMask);
    }

    public void Clear()
    {
        // A running tween would overwrite the zero on its next step.
        _progressMask.KillTweens();
        Width = 0;
    }

    protected override void OnCreate()
    {
        Clear();
        _unLoader.AddTo(this);
    }

    protected override void OnStart() => LoadImageAsync().Forget();

    private async Task LoadImageAsync()
    {
        // The second template is requested only if the first comes back null; without either, the
        // splash shows no picture.
        var template =
            await MyResources.LoadRoomSplashImage2Async(_unLoader, Lifetime) ?? await MyResources.LoadRoomSplashImageAsync(_unLoader, Lifetime);
        if (template != null)
            _container.Instantiate(template, _imageParent);
    }
}
