/*
 * Draws one member's cell and moves it within the window, while its presenter decides what is
 * shown and calls the setters. UpdateLayout announces the texture size it wants, slides the cell
 * to its rectangle and announces the end of the slide, so that the presenter can replace the
 * avatar's texture at both moments. Fades and layouts share the layer and index fields: a fade
 * keeps the cell on the back layer until it ends. Removal is only announced here; the presenter
 * fades the cell out and then destroys it.
 */
namespace Tesmira.Features;

/// <summary>The cell of one member of a talk: their avatar or their card, and their microphone.</summary>
public sealed class VosselChatterView : Component
{
    private const float FadeAnimationSeconds = 0.3f;
    private const float SlideAnimationSeconds = 0.3f;
    private const int BackLayerBaseSortingOrder = 1;
    /// <summary>
    /// The index is added to this, so cells start at 2 and stay above the back layer's 1.
    /// </summary>
    private const int FrontLayerBaseSortingOrder = 2;
    private readonly Subject<Unit> _removeFromParent = new();
    private readonly Subject<(int Width, int Height)> _textureSizeChanged = new();
    private readonly Subject<Unit> _rectAnimationFinished = new();

    [Authored]
    private readonly TextureImage _avatarImage;

    [Authored]
    private readonly SceneObject _loadingObject;

    [Authored]
    private readonly SceneObject _profileObject;

    [Authored]
    private readonly Toggle _micMuteToggle;

    [Authored]
    private readonly Image _micMeter;

    [Authored]
    private readonly Texture _profileIconPlaceholder;

    [Authored]
    private readonly TextureImage _profileIconImage;

    [Authored]
    private readonly Image _profileIconBackgroundImage;

    [Authored]
    private readonly TextureImage _profileBackgroundImage;

    [Authored]
    private readonly TextGraphic _nicknameText;

    [Authored]
    private readonly Canvas _canvas;

    [Authored]
    private readonly CanvasGroup _canvasGroup;

    /// <summary>
    /// False until the first UpdateLayout, which puts the cell in place without a slide.
    /// </summary>
    private bool _isRectInitialized;
    private bool _isFrontLayer = true;
    private int _layoutIndex;

    /// <summary>
    /// Null until VosselView assigns the member's avatar; the presenter ignores the null.
    /// </summary>
    public ReactiveProperty<VosselAvatar?> Avatar { get; } = new();

    /// <summary>Empty until the profile has loaded.</summary>
    public string Nickname => _nicknameText.Text;

    public Observable<Unit> OnRemoveFromParent => _removeFromParent;
    public Observable<(int Width, int Height)> OnTextureSizeChanged => _textureSizeChanged;
    public Observable<Unit> OnRectAnimationFinished => _rectAnimationFinished;

    public void SetAvatarTexture(Texture? texture)
    {
        _avatarImage.Texture = texture;
        _avatarImage.Enabled = texture != null;
        // Without a texture the last ratio stays. The cast prevents integer division: 540 by 960
        // gives 0.5625, not 0.
        if (texture != null)
            _avatarImage.Owner.Require<KeepAspect>().Ratio = (float)texture.Width / texture.Height;
    }

    public void SetNickname(string text) => _nicknameText.Text = text;

    public void SetProfileBackground(Texture? texture)
    {
        _profileBackgroundImage.Texture = texture;
        _profileBackgroundImage.Enabled = texture != null;
    }

    /// <summary>
    /// Null brings back the placeholder, which the presenter uses to clear the previous icon.
    /// </summary>
    public void SetProfileIcon(Texture? texture) => _profileIconImage.Texture = texture != null ? texture : _profileIconPlaceholder;

    public void SetProfileIconVisible(bool isVisible) => _profileIconImage.Enabled = _profileIconBackgroundImage.Enabled = isVisible;

    public void ShowProfile(bool isShown) => _profileObject.Active = isShown;

    public void ShowLoading(bool isShown) => _loadingObject.Active = isShown;

    public void ShowMicMuted(bool isMuted)
    {
        _micMuteToggle.IsOn = isMuted;
        _micMeter.Enabled = !isMuted;
    }

    /// <summary>
    /// Takes 0 to 100, so 45 fills 0.45 of the meter.
    /// </summary>
    public void SetLoudness(int percent) => _micMeter.FillAmount = percent / 100f;

    public void FadeIn(Action? onComplete = null) => FadeCore(0, 1, onComplete);

    public void FadeOut(Action? onComplete = null) => FadeCore(1, 0, onComplete);

    public void MoveToFrontLayer() => Sort(isFront: true, _layoutIndex);

    public void MoveToBackLayer() => Sort(isFront: false, _layoutIndex);

    public void RemoveFromParent() => _removeFromParent.OnNext(Unit.Default);

    /// <summary>The cell fades in at its first position, and slides to later ones.</summary>
    public void UpdateLayout(int index, (int Width, int Height) textureSize, Rect rect)
    {
        // Sent before the cell moves, so that a cell that gets wider has its larger texture during
        // the slide.
        _textureSizeChanged.OnNext(textureSize);
        var cell = Owner.Rect;
        // Start values are read once, before the slide, because Step overwrites both. A layout
        // that comes in mid-slide therefore continues from where the cell is.
        var position = cell.Position;
        var size = cell.SizeDelta;
        // Stops the previous slide, which would otherwise write to the same position and size.
        // Fades are stopped separately in FadeCore.
        this.KillTweens();
        var slide = Tween
            .Value(0, 1, SlideAnimationSeconds, Step)
            .With(Ease.OutSine)
            .BoundTo(this)
            .Then(() => _rectAnimationFinished.OnNext(Unit.Default));
        if (!_isRectInitialized)
        {
            slide.Complete();
            FadeIn();
        }
        _isRectInitialized = true;
        // Keeps the layer that a running fade has set, and stores the new index for when the fade
        // ends and brings the cell forward.
        Sort(_isFrontLayer, index);

        void Step(float part)
        {
            cell.Position = Vector2.Lerp(position, new(rect.X, rect.Y), part);
            cell.SizeDelta = Vector2.Lerp(size, rect.Size, part);
        }
    }

    /// <summary>Fades the cell below the others, so that members who join or leave don't cover those who stay.</summary>
    private void FadeCore(float from, float to, Action? onComplete)
    {
        MoveToBackLayer();
        // Stops an earlier fade, so that two don't set the alpha at the same time.
        _canvasGroup.KillTweens();
        _canvasGroup.Alpha = from;
        _canvasGroup
            .FadeTo(to, FadeAnimationSeconds)
            .With(Ease.OutSine)
            .Then(() =>
            {
                // Comes before the callback, because after a removal the callback destroys the
                // cell.
                MoveToFrontLayer();
                onComplete?.Invoke();
            });
    }

    private void Sort(bool isFront, int index)
    {
        _isFrontLayer = isFront;
        _layoutIndex = index;
        // Index 3 gives order 5 in front. At the back the index is ignored, and fading cells share
        // order 1.
        _canvas.Order = isFront ? FrontLayerBaseSortingOrder + index : BackLayerBaseSortingOrder;
    }

    public sealed class Factory : Factory<VosselChatterView>;
}
