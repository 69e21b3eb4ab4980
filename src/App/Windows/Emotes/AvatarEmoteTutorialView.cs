namespace Tesmira.Features;

/// <summary>A hand that shows the gesture, and a hint at the lower edge. Everything else stays visible and in reach.</summary>
public sealed class AvatarEmoteTutorialView : Component
{
    /// <summary>On the chest, below the face, of an avatar in the middle of the window.</summary>
    private static readonly Vector2 OnChest = new(0, -20);

    /// <summary>Towards the item that pulses.</summary>
    private static readonly Vector2 Slide = new(68, -22);

    [Authored]
    private readonly Button _skipButton;

    [Authored]
    private readonly SceneObject _hint;

    [Authored]
    private readonly TextGraphic _message;

    [Authored]
    private readonly SceneObject _hitArea;

    [Authored]
    private readonly SceneObject _hand;

    [Inject]
    private readonly AvatarModeratorFinder _avatars;

    /// <summary>Who presses another control needn't close the lesson first.</summary>
    public Observable<Unit> OnClose =>
        _skipButton.ClickedOrBackKey().Merge(App.Frame.Watch(IsOtherControlPressed).Where(static isPressed => isPressed).AsUnitObservable());

    public AnchoredRect HitRect => _hitArea.Rect;

    public SceneObject Hint => _hint;

    public Tween Fade(float alpha, float seconds)
    {
        var group = Owner.Require<CanvasGroup>();
        group.KillTweens();
        return group.FadeTo(alpha, seconds);
    }

    public void StartLongPressAnimation() =>
        Animate(
            Label.CommonEmoteTutorialLongPressEmote,
            part =>
            {
                var stage = FindStage();
                _hint.Rect.Position = _hint.Rect.Position with { X = stage.X };
                _hand.Rect.Position = FindChest() ?? stage;
                _hand.LocalScale = new Vector3(1.2f - 0.3f * part);
            }
        );

    public void StartSwipeAnimation(Vector2 from) =>
        Animate(
            Label.CommonEmoteTutorialSlideEmote,
            part =>
            {
                _hand.Rect.Position = from + Slide * part;
                _hand.LocalScale = Vector3.One;
            }
        );

    public void StopAnimation()
    {
        _hand.KillTweens();
        _hand.Active = false;
    }

    private bool IsOtherControlPressed() =>
        App.Input.Touches is [{ TakenByUi: true, Phase: TouchPhase.Began } touch] && !_hint.Rect.OnScreen().Contains(touch.Position);

    /// <summary>Beside a panel the avatar isn't in the middle of the window.</summary>
    private Vector2 FindStage() => App.Scene.Get<StageArea>() is { } area ? Owner.Rect.FromScreen(area.OnScreen().Center) : OnChest;

    /// <summary>In a room the avatar stands wherever the user has led it. Null where the picture doesn't show it.</summary>
    private Vector2? FindChest() =>
        App.Scene.Get<StageArea>() == null
        && _avatars.FindMyAvatar()?.CharacterView?.GetTransform(Bone.Spine1) is { } chest
        && FacesOnScreen.CameraOf(chest) is { } camera
        && camera.ToScreen(chest.Position) is var point
        && camera.IsInPicture(point)
            ? Owner.Rect.FromScreen(point.AsVector2())
            : null;

    private void Animate(string hint, Action<float> step)
    {
        _hand.KillTweens();
        _hand.Active = true;
        _message.Text = Localizer.GetString(hint);
        Tween.Value(0, 1, 1.4f, step).With(Ease.OutCubic).Repeat(-1).BoundTo(_hand);
    }

    public sealed class Factory : Factory<AvatarEmoteTutorialView>;
}
