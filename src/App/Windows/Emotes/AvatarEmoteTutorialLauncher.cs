namespace Tesmira.Features;

/// <summary>Teaches the emote circle over the closet or a live: hold, slide, let go. The first choice ends the lesson.</summary>
public sealed class AvatarEmoteTutorialLauncher(
    AvatarEmoteTutorialView.Factory factory,
    AvatarEmoteControllerHolder holder,
    AvatarEmoteService emotes,
    AvatarEmoteTutorial tutorial,
    IScreenService screenService,
    AvatarGesture avatarGesture,
    EventLogger eventLogger
)
{
    private const float FadeDuration = 0.5f;

    private AvatarEmoteTutorialView? _view;

    public void Launch(SceneObject parent, string? screenName)
    {
        var controller = holder.Controller;
        if (screenName is not ("Closet" or "Streaming") || controller == null || !emotes.IsActive.Value)
            return;
        var view = factory.Create();
        _view = view;
        view.Owner.SetParent(parent, Keep.Local);
        screenService.SetCurrentParticularScreen(ParticularScreenType.EmotePromotion, view.Owner.Destroyed);
        controller.SetOverrideRect(view.HitRect);
        MoveChat(isHintThere: true);
        Disposable.Create(() => Release(controller)).AddTo(view);
        // A mere tap would otherwise hide the window behind the tutorial, and leave the user with an empty stage.
        avatarGesture.RawScreenTapEvent.Subscribe(_ => avatarGesture.RequestToggleCancel.OnNext(Unit.Default)).AddTo(view);

        // A game that starts meanwhile may disable emotes, and the tutorial could not be completed.
        emotes.IsActive.Where(static isActive => !isActive).Subscribe(_ => Close()).AddTo(view);
        view.OnClose.Subscribe(_ => Skip()).AddTo(view);
        controller
            .OnCanceled.Prepend(Unit.Default)
            .Do(_ => controller.SetTutorialMode(false))
            .Subscribe(_ => view.StartLongPressAnimation())
            .AddTo(view);
        controller.OnLongPressed.Do(_ => controller.SetTutorialMode(true)).Subscribe(view.StartSwipeAnimation).AddTo(view);
        controller
            .OnReleased.Where(static choice => choice.Type == AvatarEmoteCircleItemType.EmoteList)
            .Subscribe(_ => view.StopAnimation())
            .AddTo(view);
        controller
            .OnExecuteEmote.AsUnitObservable()
            .Merge(controller.OnReleased.Where(static choice => choice.Type != AvatarEmoteCircleItemType.EmoteList).AsUnitObservable())
            .Take(1)
            .Subscribe(_ => FadeOut())
            .AddTo(view);
        view.Fade(1, FadeDuration);
    }

    public void FadeOut()
    {
        if (_view != null)
            _view.Fade(0, FadeDuration).Then(Withdraw);
    }

    public void Close()
    {
        if (_view != null)
            _view.Owner.Destroy();
    }

    /// <summary>The hint goes by itself. A late click on its button would hide the live's interface.</summary>
    private void Withdraw()
    {
        App.Ui.GuardFirstMoment(awaitsPause: false, over: _view!.Hint);
        Close();
    }

    private void Skip()
    {
        eventLogger.Log(EventLogs.EmotePromotionSkipButton);
        tutorial.IsSkipped = true;
        Close();
    }

    private static void MoveChat(bool isHintThere)
    {
        if (App.Scene.Get<ChatUiToolKitLayerView>() is { } chat)
            chat.Place.IsAboveHint = isHintThere;
    }

    private static void Release(AvatarEmoteController controller)
    {
        MoveChat(isHintThere: false);
        if (controller == null)
            return;
        controller.SetOverrideRect(null);
        controller.SetTutorialMode(false);
    }
}
