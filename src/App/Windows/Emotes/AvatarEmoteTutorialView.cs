namespace Tesmira.Features;

/// <summary>A hand that shows the gesture, and a hint. Touches in its middle go through to the stage.</summary>
public sealed class AvatarEmoteTutorialView : Component
{
    /// <summary>On the chest, below the face, of an avatar in the middle of the window.</summary>
    private static readonly Vector2 OnChest = new(0, -20);

    /// <summary>Towards the item that pulses.</summary>
    private static readonly Vector2 Slide = new(68, -22);

    [Authored]
    private readonly Button _skipButton;

    /// <summary>The window's controls above the avatar, which a touch in the lesson doesn't reach.</summary>
    [Authored]
    private readonly SceneObject _above;

    [Authored]
    private readonly SceneObject _below;

    [Authored]
    private readonly TextGraphic _message;

    [Authored]
    private readonly SceneObject _hitArea;

    [Authored]
    private readonly SceneObject _hand;

    /// <summary>Who wants to do something else needn't look for the button first.</summary>
    public Observable<Unit> OnClose =>
        Observable.Merge(
            _skipButton.ClickedOrBackKey(),
            _above.On(PointerAction.Click).AsUnitObservable(),
            _below.On(PointerAction.Click).AsUnitObservable()
        );

    public AnchoredRect HitRect => _hitArea.Rect;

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
                _hand.Rect.Position = FindAvatar();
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

    /// <summary>Beside a panel the avatar isn't in the middle of the window.</summary>
    private Vector2 FindAvatar() => App.Scene.Get<StageArea>() is { } area ? Owner.Rect.FromScreen(area.OnScreen().Center) : OnChest;

    private void Animate(string hint, Action<float> step)
    {
        _hand.KillTweens();
        _hand.Active = true;
        _message.Text = Localizer.GetString(hint);
        Tween.Value(0, 1, 1.4f, step).With(Ease.OutCubic).Repeat(-1).BoundTo(_hand);
    }

    public sealed class Factory : Factory<AvatarEmoteTutorialView>;
}
