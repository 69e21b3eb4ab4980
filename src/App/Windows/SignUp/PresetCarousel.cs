/*
 * Setup creates the faces and must run once, with at least one face, before icons are set or read.
 * Clicks, arrows, wheel, keys and the end of a drag all lead to FocusButton, which reports the
 * index and tweens the scroll position towards it. Each movement of the scroll view, by tween or
 * by finger, runs ScaleButtons, so size, ring and arrows follow the real position and not the
 * target.
 */
namespace Tesmira.Features;

/// <summary>A strip of faces that comes to rest with one in the middle, which is larger and is the chosen one.</summary>
public sealed class PresetCarousel : Component, IArrowReader
{
    private const float FocusDuration = 0.3f;
    private const float FocusVelocityThreshold = 160;
    private const float ButtonScaleRatio = 1.3f;

    private readonly List<TutorialAvatarPresetButton> _buttons = [];
    private readonly Subject<int> _onFocus = new();

    [Authored]
    private readonly ObjectTemplate _button;

    [Authored]
    private readonly Button _previousButton;

    [Authored]
    private readonly Button _nextButton;

    /// <summary>
    /// Set by a drag and cleared by FocusButton, so that the strip snaps to a face once after each
    /// drag.
    /// </summary>
    private bool _needsFocus;
    /// <summary>
    /// The target, which FacePosition reaches only when the tween ends. Quick presses therefore
    /// count on from the target and not from a place in between.
    /// </summary>
    private int _focused;

    public Observable<int> OnFocusAvatarPreset => _onFocus;

    /// <summary>Left and right choose the next face.</summary>
    public bool ReadsArrows => Owner.IsInReach();

    private ScrollView Scroll => Owner.Require<ScrollView>();
    /// <summary>
    /// At least 1 because FacePosition divides by it. A single face then sits at 0 / 1 = 0.
    /// </summary>
    private int Last => Math.Max(1, _buttons.Count - 1);

    /// <summary>The scroll position, counted in faces.</summary>
    private float FacePosition
    {
        // With 5 faces Last is 4, so a fraction of 0.5 is face 2, and 0.625 is 2.5, halfway to
        // face 3.
        get => Scroll.Fraction.X * Last;
        set => Scroll.Fraction = Scroll.Fraction with { X = value / Last };
    }

    public void Setup(int count, int selectedIndex)
    {
        foreach (var index in Enumerable.Range(0, count))
        {
            var button = _button.Create(Scroll.Content).Require<TutorialAvatarPresetButton>();
            button.Owner.Name = $"Preset{index + 1}";
            button.Owner.Require<Button>().Clicked.Subscribe(_ => FocusButton(index)).AddTo(this);
            _buttons.Add(button);
        }
        // Set without a notice through OnFocusAvatarPreset: the caller already knows its own
        // selection. MakeRoom scrolls to it.
        _focused = selectedIndex;
        App.Frame.Watch(() => Owner.Rect.Area.Width).Subscribe(_ => MakeRoom()).AddTo(this);
        // The sign makes each event one step, however large its delta: (0, 3) goes one face back,
        // (2, 0) one face on.
        Owner.On(PointerAction.Scroll).Subscribe(wheel => FocusButton(_focused - MathF.Sign(wheel.Delta.Y - wheel.Delta.X))).AddTo(this);
        _previousButton.Clicked.Subscribe(_ => FocusButton(_focused - 1)).AddTo(this);
        _nextButton.Clicked.Subscribe(_ => FocusButton(_focused + 1)).AddTo(this);
        // A key press beyond either end is dropped. The buttons and the wheel are clamped in
        // FocusButton instead, which reports the end face again.
        App.Input.Keys.Where(press => press.Key is Key.Left or Key.Right && ReadsArrows)
            .Select(press => _focused + (press.Key == Key.Left ? -1 : 1))
            .Where(index => index >= 0 && index < _buttons.Count)
            .Subscribe(FocusButton)
            .AddTo(this);
        // The prepended value sizes the faces once before anything has moved.
        Scroll.Moved.Prepend(Vector2.Zero).Subscribe(_ => ScaleButtons()).AddTo(this);
    }

    public void SetIconTexture(int index, ImageTexture? texture) => _buttons[index].IconTexture = texture;

    public ImageTexture? GetIconTexture(int index) => _buttons[index].IconTexture;

    protected override void OnUpdate()
    {
        // A drag stops the tween, which would pull against the finger. After release the strip
        // glides until it is slow enough, then the nearest face is taken: 2.6 becomes 3.
        if (Scroll.Dragging)
        {
            _needsFocus = true;
            this.KillTweens();
        }
        else if (_needsFocus && Math.Abs(Scroll.Velocity.X) < FocusVelocityThreshold)
            FocusButton((int)MathF.Round(FacePosition));
    }

    /// <summary>At both ends, so that the first and the last face can stand in the middle, too.</summary>
    private void MakeRoom()
    {
        // The sizes must be current before they are measured, and the new padding must be laid out
        // before the position is set, because it changes which place a fraction means.
        App.Ui.LayoutNow();
        // A strip 400 wide with faces of 80 gets 160 at each end.
        var room = (Owner.Rect.Area.Width - _buttons[0].Owner.Rect.SizeDelta.X) / 2;
        Scroll.Content.Require<LinearLayout>().Padding = new Vector4(room, 0, room, 0);
        App.Ui.LayoutNow();
        FacePosition = _focused;
    }

    private void FocusButton(int index)
    {
        index = Math.Clamp(index, 0, _buttons.Count - 1);
        _focused = index;
        _needsFocus = false;
        // Left-over speed from a drag would move the strip against the tween.
        Scroll.Velocity = Vector2.Zero;
        _onFocus.OnNext(index);
        this.KillTweens();
        Tween.Value(FacePosition, index, FocusDuration, position => FacePosition = position).With(Ease.OutCubic).BoundTo(this);
    }

    private void ScaleButtons()
    {
        for (var index = 0; index < _buttons.Count; index++)
        {
            // At position 2.25, face 2 is 0.25 away and gets scale 1.225 and the ring, while face
            // 3 is 0.75 away and gets 1.075. From a distance of 1 on, the scale is 1.
            var distance = Math.Min(1, Math.Abs(index - FacePosition));
            _buttons[index].Show(float.Lerp(ButtonScaleRatio, 1, distance), isChosen: distance < 0.5f);
        }
        _previousButton.Owner.Active = FacePosition > 0.5f;
        _nextButton.Owner.Active = FacePosition < Last - 0.5f;
    }
}

/// <summary>The face of one preset.</summary>
public sealed class TutorialAvatarPresetButton : Component
{
    [Authored]
    private readonly SceneObject _face;

    [Authored]
    private readonly SceneObject _ring;

    [Authored]
    private readonly TextureImage _iconImage;

    public ImageTexture? IconTexture
    {
        // A texture of another type reads as null.
        get => _iconImage.Texture as ImageTexture;
        set => _iconImage.Texture = value;
    }

    public void Show(float scale, bool isChosen)
    {
        _face.LocalScale = new Vector3(scale);
        _ring.Active = isChosen;
    }
}
