using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>
/// Rings when somebody calls the user, over whatever they are doing, and joins the talk with one tap. It goes on until they have answered or declined, or
/// have missed the call.
/// </summary>
internal sealed class IncomingCall : HostScreen
{
    private const string RingSound = MyResources.Root + "Sounds/SE/ring.wav";
    private const float SecondsBetweenRings = 2;
    private const int MaxRings = 15;

    /// <summary>How long a call rings.</summary>
    public const float MaxSeconds = MaxRings * SecondsBetweenRings;

    /// <summary>What the card holds beside the name: the face, the buttons and the margins.</summary>
    private const float WidthBesideName = 148;
    private const float MinNameWidth = 90;

    /// <summary>Then the card is as wide as the narrowest window allows.</summary>
    private const float MaxNameWidth = 190;

    [Authored]
    private readonly HostPicture _callerFace;

    [Authored]
    private readonly TextGraphic _callerName;

    [Authored]
    private readonly Button _joinCallButton;

    private readonly AsyncLock _joining = new();

    /// <summary>The calls that the user has answered, declined or missed.</summary>
    private readonly HashSet<int> _noticed = [];

    /// <summary>The calls that the user was told of while on air or talking with others. They ring afterwards.</summary>
    private readonly HashSet<int> _announced = [];

    /// <summary>The talks that still call the user.</summary>
    private OpenTalk[] _waiting = [];

    /// <summary>The talk that rings, or has rung last.</summary>
    private OpenTalk? _ringing;
    private int _rings;

    /// <summary>The call that the user answered last. They may still have to say whether they leave what they do.</summary>
    private OpenTalk? _answered;

    /// <summary>Who has called in vain since the user last saw the talks, and hasn't talked with them since.</summary>
    public TalkFriend[] Missed { get; private set; } = [];

    /// <summary>Whether the user has answered a call, and may still have to say whether they leave what they do.</summary>
    public bool IsJoining => _joining.IsTaken;

    private static TalkSheet Talks => Host.Get<TalkSheet>();

    /// <summary>A live would end, and a newcomer has no avatar to talk with. The call rings afterwards if it still goes on.</summary>
    private static bool IsBusy => QuitQuestion.MediaId != 0 || (HostApp.IsViewOpen && SignUpLaunchOption.IsNewcomer(Host.LaunchOption));

    public override void Install()
    {
        On(_joinCallButton, JoinAsync);
        // What the user waits for, such as the prizes of a draw, comes while it rings.
        Owner.Require<BackKeyTarget>().IsOptional = true;
        // Whoever has been back and leaves the view again has done with what the call had interrupted.
        On(
            "VantorView",
            "Close",
            static _ =>
            {
                if (Host.OpenNext is null)
                    App.UnsavedWork.ForgetPutAside();
            }
        );
        FollowAsync().Forget();
    }

    /// <summary>In front of whatever opens while it rings, such as a photo or the results of a live: or a tap on its buttons would hit that.</summary>
    protected override void OnUpdate()
    {
        if (IsShown && Owner.SiblingIndex < Owner.Parent!.Children.Count - 1)
            Owner.SiblingIndex = int.MaxValue;
    }

    private async Task FollowAsync()
    {
        await App.Frame.Until(static () => Host.Profile.CurrentValue is not null, Lifetime);
        // Whoever starts the program during a talk hasn't been called, unless it still rings.
        Notice((await Talks.FetchTalksAsync()).Where(static talk => !talk.IsRinging));
        while (true)
        {
            Ring(await Talks.FetchTalksAsync());
            await App.Frame.Delay(SecondsBetweenRings, Lifetime, Clock.Real);
        }
    }

    private void Ring(OpenTalk[] talks)
    {
        // Whoever is alone in a talk can be called: the list has only those with other members.
        var own = Array.Find(talks, static talk => Host.Get<TalkScreen>().IsIn(talk.VosselId));
        if (own is not null)
            Notice([own]); // it may go on when they have left it
        if (IsShown && _rings >= MaxRings)
        {
            StopRinging();
            Notice([_ringing!]);
        }
        _waiting = [.. talks.Where(talk => talk.IsForUser && !_noticed.Contains(talk.Call))];
        ShowMissed(talks);
        var isFree = !IsBusy && !Talks.IsEntering && own is null;
        if (IsShown && !(isFree && _waiting.Any(talk => talk.VosselId == _ringing!.VosselId)))
            StopRinging();
        else if (!IsShown && isFree && !Interruption.IsBusy && !Interruption.IsTyping && _waiting is [var call, ..])
            ShowCall(call);
        else if (QuitQuestion.MediaId != 0)
            Announce(Label.TalkCallOnAir);
        else if (own is not null)
            Announce(Label.TalkCallInTalk);
        if (!IsShown)
            return;
        _rings++;
        PlayRingAsync().Forget();
    }

    /// <summary>These calls needn't ring any more.</summary>
    public void Notice(IEnumerable<OpenTalk> talks) => _noticed.UnionWith(talks.Select(static talk => talk.Call));

    /// <summary>Marks the tile of the talks until the user has seen who called, or has talked with them.</summary>
    private void ShowMissed(OpenTalk[] talks)
    {
        // Neither a call that still rings, or will ring once the user is free, nor one that they are just answering or declining.
        var current = talks
            .Where(talk => talk.IsRinging || _waiting.Contains(talk) || talk.Call == _answered?.Call || Host.Get<TalkScreen>().IsIn(talk.VosselId))
            .SelectMany(static talk => talk.Members);
        var missed = Talks.UnansweredCallers.Except(current).ToArray();
        if (missed.SequenceEqual(Missed))
            return;
        // Only the front page shows them all the time.
        if (
            HostApp.IsViewOpen
            && missed.ExceptBy(Missed.Select(static caller => caller.PumloId), static caller => caller.PumloId).ToArray() is { Length: > 0 } latest
        )
            Host.ShowToast(TalkSheet.MissedText(latest));
        Missed = missed;
        Host.Get<FrontPage>().Fill();
    }

    /// <summary>Returns who has called in vain, and forgets them.</summary>
    public TalkFriend[] TakeMissed()
    {
        if (Missed.Length > 0)
            TellServersAsync("v1/vossel/missed/seen", new { callers = Missed.Select(static caller => caller.PumloId) }).Forget();
        return Missed;
    }

    private void Announce(string label)
    {
        foreach (var talk in _waiting.Where(talk => _announced.Add(talk.Call)))
            Host.ShowToastInView(Localizer.GetFormattedString(label, talk.Names));
    }

    private void ShowCall(OpenTalk call)
    {
        // A call that was interrupted rings on.
        if (call.Call != _ringing?.Call)
            _rings = 0;
        _ringing = call;
        _callerFace.Show(call.IconUrl);
        _callerName.Text = call.Names;
        var nameWidth = Math.Clamp(MathF.Ceiling(_callerName.LayoutOf(call.Names).Size.X), MinNameWidth, MaxNameWidth);
        Owner.Rect.SizeDelta = Owner.Rect.SizeDelta with { X = WidthBesideName + nameWidth };
        Show();
        Owner.Require<CallPlace>().Choose();
        // Whoever taps on plays beside it, such as to hook a fish.
        App.Ui.GuardFirstMoment(awaitsPause: false, over: Owner);
    }

    /// <summary>Whoever is about to answer at this moment must not press what lies behind.</summary>
    private void StopRinging()
    {
        Hide();
        App.Ui.GuardFirstMoment(awaitsPause: false, over: Owner);
    }

    /// <summary>Declines the call.</summary>
    public override void Back()
    {
        Hide();
        Notice([_ringing!]);
        TellServersAsync("v1/vossel/decline", new { vosselId = _ringing!.VosselId }).Forget();
    }

    private async Task TellServersAsync(string path, object request)
    {
        try
        {
            await Host.CallAsUserAsync(path, request, Lifetime);
        }
        catch (HttpRequestException)
        {
            // The call stays unanswered: the caller reads that, and the user finds it among the missed ones.
        }
    }

    private Task JoinAsync()
    {
        // While they answer whether to leave what they do, another call may ring. If they join that one, too, their answer is for it.
        if (_joining.IsTaken && _answered is { } earlier)
            RingOn(earlier);
        Hide();
        Notice([_ringing!]);
        _answered = _ringing;
        return _joining.TryRunAsync(
            async _ =>
            {
                var mayLeave = await MayLeaveAsync();
                if (mayLeave)
                    Join(_answered!);
                else
                    RingOn(_answered!);
            },
            Lifetime
        );
    }

    /// <summary>Call it when the user couldn't or didn't want to join yet. If the call has ended meanwhile, they have missed it.</summary>
    private void RingOn(OpenTalk call)
    {
        _noticed.Remove(call.Call);
        // The user may be answering another one by now.
        if (_answered?.Call == call.Call)
            _answered = null;
        _waiting = [.. _waiting, call];
    }

    /// <summary>Asks whoever would lose unsaved work, or leave others in a live. They don't for a call that ends while they think.</summary>
    private async Task<bool> MayLeaveAsync()
    {
        if (!App.UnsavedWork.HasEditsToLose && !Host.Get<LiveViewer>().IsAmongOthers)
            return true;
        return await ConfirmLeaveAsync() && await GoesOnAsync(_answered!);
    }

    private async Task<bool> ConfirmLeaveAsync()
    {
        // They would cover the question, which belongs to the view.
        var covers = FindCovers();
        foreach (var cover in covers)
            cover.PutAside();
        try
        {
            if (App.UnsavedWork.HasEditsToLose)
                return await MainInstaller.View.Resolve<DialogFactory>().ConfirmDiscardAsync(Lifetime);
            var isLeaving = false;
            await Host.Get<LeaveQuestion>().AskAsync(Label.LiveConfirmLeave, () => isLeaving = true, Lifetime);
            return isLeaving;
        }
        catch (OperationCanceledException) when (!Lifetime.IsCancellationRequested)
        {
            // The view has closed, and the question with it, such as at the end of the live. Nothing is left to stay for.
            return true;
        }
        finally
        {
            // Some have closed with the view.
            foreach (var cover in covers.Where(static cover => cover.IsAside))
                cover.Show();
        }
    }

    private static async Task<bool> GoesOnAsync(OpenTalk call) => (await Talks.FetchTalksAsync()).Any(talk => talk.VosselId == call.VosselId);

    private void Join(OpenTalk call)
    {
        var goBack = FindWayBack();
        App.UnsavedWork.PutAside();
        Host.LeaveViewFor(() => TalkAsync(call, goBack).Forget());
    }

    /// <summary>Returns what opens again the window in which the user is now, or null if nothing should. The window then takes up what was put aside.</summary>
    private static Action? FindWayBack()
    {
        // Whoever waited alone in another talk finds again what they had left for that one.
        if (Host.Get<TalkScreen>().IsTalking)
            return Host.OpenNext;
        if (!HostApp.IsViewOpen)
            return null;
        var left = Host.LaunchOption;
        var router = RootNavigator.GetRouter();
        var isDirectStart = DirectStartLiveLaunchOptions.MatchType(left);
        // Their own live has ended, but they still dress.
        if (router is { Bottom: WindowType.Live, Top: WindowType.Closet } && (isDirectStart || left.Type == ""))
            return static () => Host.Get<FrontPage>().OpenFromHome(WindowType.Closet);
        // It would put the user on air again without a question.
        if (isDirectStart)
            return null;
        if (ProfileAvatarLaunchOption.MatchType(left))
            return Host.Get<ProfileSheet>().OpenAgain;
        // A form may have led into the closet. After another call, the user may still be on their way back.
        var hasForm = MainInstaller.View.Resolve<FormSubmissionService>().CurrentFormDetails is not null;
        var window = hasForm ? WindowType.FormSubmissionList : Host.Get<FrontPage>().Destination ?? router.Bottom;
        // A profile picture may also follow a gacha or a shop.
        var isFromHome =
            window == WindowType.Photography
                ? !PhotoShootLaunchOption.MatchType(left) && !SignUpLaunchOption.MatchType(left)
                : left.Type == ""
                    && window is not (WindowType.None or WindowType.Download or WindowType.Loading or WindowType.Home or WindowType.Live);
        return () =>
        {
            if (isFromHome)
                Host.Get<FrontPage>().OpenFromHome(window);
            else
                Host.Launch(left.Type, left.Param);
        };
    }

    /// <summary>
    /// The pages and sheets that would cover the talk, the front one last. Those with a canvas of their own belong to what the view shows, and the thanks
    /// after somebody's live close for good.
    /// </summary>
    private static HostScreen[] FindCovers() =>
        [
            .. Host
                .Handlers.OfType<HostScreen>()
                .Where(static screen => screen is { IsShown: true } and not (FrontPage or LiveFarewell) && screen.Owner.Get<Canvas>() == null)
                .OrderBy(static screen => screen.Owner.SiblingIndex),
        ];

    /// <summary>
    /// After the call, the user finds again the sheets that were open, and the view as it was launched. If the call can't be joined, they find them at
    /// once.
    /// </summary>
    private async Task TalkAsync(OpenTalk call, Action? goBack)
    {
        await Talks.JoinAsync(call.VosselId);
        var covers = FindCovers();
        if (!Host.Get<TalkScreen>().IsTalking)
        {
            RingOn(call);
            Return();
            return;
        }
        foreach (var cover in covers)
            cover.PutAside();
        Host.OpenNext = Return;

        void Return()
        {
            foreach (var cover in covers)
                cover.Show();
            goBack?.Invoke();
        }
    }

    private async Task PlayRingAsync()
    {
        if (await MyResources.LoadAudioClipAsync(RingSound, MyResources.FixedUnLoader, Lifetime) is { } clip)
            Owner.GetOrAdd<AudioSource>().PlayOnce(clip);
    }
}
