using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>The host's side of a talk, from entering to leaving, and the buttons that lie over its cells.</summary>
internal sealed class TalkScreen : HostScreen
{
    /// <summary>When one of two has left, the call ends after this time. They may have left by mistake, and can join again until then.</summary>
    private const float SecondsToReturn = 5;

    private readonly ReactiveProperty<bool> _isVideoMuted = new();

    [Authored]
    private readonly SceneObject _bar;

    [Authored]
    private readonly Button _talkMicButton;

    [Authored]
    private readonly SceneObject _talkMicOn;

    [Authored]
    private readonly SceneObject _talkMicOff;

    [Authored]
    private readonly Button _talkVideoButton;

    [Authored]
    private readonly SceneObject _talkVideoOn;

    [Authored]
    private readonly SceneObject _talkVideoOff;

    [Authored]
    private readonly Button _leaveTalkButton;

    [Authored]
    private readonly SceneObject _callNote;

    [Authored]
    private readonly TextGraphic _callNoteText;

    /// <summary>Null outside a talk.</summary>
    private JoinedTalk? _talk;
    private bool _isEmulated;
    private CancellationTokenSource? _talking;

    public bool IsTalking => _talk is not null;

    private static Container View => MainInstaller.View;

    private static HostMicrophone Microphone => Host.Get<HostMicrophone>();

    private TalkFeed Feed => field ??= new TalkFeed(Host, new NativeVosselSyncService(View.Resolve<WebSocketService>()));

    public override void Install()
    {
        Owner.Require<BackKeyTarget>().IsOfPlace = true;
        On("Vossel", "Ready", _ => _talk is null ? Task.CompletedTask : TalkAsync(_talk));
        On("VantorView", "Close", _ => LeaveAsync());
        On("Gesture", "NotifyTap", _ => _bar.Active = !_bar.Active);
        On(_talkMicButton, () => Microphone.SwitchAsync(Microphone.IsMuted.CurrentValue, _talking!.Token));
        On(_talkVideoButton, () => _isVideoMuted.Value = !_isVideoMuted.Value);
        On(_leaveTalkButton, Close);
        Microphone
            .IsMuted.Subscribe(isMuted =>
            {
                _talkMicOn.Active = !isMuted;
                _talkMicOff.Active = isMuted;
            })
            .AddTo(this);
        _isVideoMuted
            .Subscribe(isMuted =>
            {
                _talkVideoOn.Active = !isMuted;
                _talkVideoOff.Active = isMuted;
            })
            .AddTo(this);
    }

    /// <summary>Opens the view for a talk that the user has just become a member of.</summary>
    /// <param name="isEmulated">The view's emulator plays the host's part; its switches are in the debug menu.</param>
    public void Enter(JoinedTalk talk, bool isEmulated)
    {
        _talk = talk;
        _isEmulated = isEmulated;
        _isVideoMuted.Value = false;
        _bar.Active = true;
        _talkMicButton.Owner.Active = !isEmulated;
        _talkVideoButton.Owner.Active = !isEmulated;
        Microphone.Mute(isEmulated || !Host.Settings.MayListen);
        Host.Launch("Vossel", new { talk.VosselId });
    }

    public override void Back() => Host.Get<LeaveQuestion>().AskAsync(Label.TalkConfirmLeave, Close, _talking!.Token).Forget();

    public bool IsIn(string vosselId) => vosselId == _talk?.VosselId;

    public override Task LeaveOnQuitAsync() => LeaveAsync();

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _talking);

    private async Task TalkAsync(JoinedTalk talk)
    {
        var vosselId = talk.VosselId;
        Show();
        Owner.SiblingIndex = 0; // below every dialog
        _callNote.Active = false;
        var talking = CancellationTokenSourceHelper.Recreate(ref _talking);
        if (_isEmulated)
        {
            var emulator = View.Resolve<VosselEmulator>();
            emulator.Start(vosselId);
            talking.Register(emulator.Stop);
            return;
        }
        Host.Get<HostVoice>().Join($"talk/{vosselId}");
        // A minimised window counts as the mini player: the talk goes on without being seen.
        var switches = Microphone.IsMuted.CombineLatest(
            _isVideoMuted,
            App.Lifecycle.Paused,
            static (isMicMuted, isVideoMuted, isPutAway) => new VosselChatterState(isMicMuted, isVideoMuted, isPutAway)
        );
        var feed = Feed.RunAsync(talk, switches, Microphone.Loudness, talking);
        ShowLonelinessAsync(talk, talking).Forget();
        if (talk.IsNew)
            TellWhoIsBusy(talking);
        await feed;
        End(Label.TalkEnded);
    }

    /// <summary>Also when somebody goes on air while it rings for them.</summary>
    private static void TellWhoIsBusy(CancellationToken cancel) =>
        App
            .Frame.Watch(static () => Host.Get<TalkSheet>().BusyText)
            .Where(static text => text != "")
            .Subscribe(Host.ShowToastInView)
            .RegisterTo(cancel);

    /// <summary>
    /// Tells the caller how their call stands until somebody answers, and leads them back when all have declined. Whoever is alone later is told that
    /// the others have left, unless their call still rings for somebody. A call of two ends then.
    /// </summary>
    private async Task ShowLonelinessAsync(JoinedTalk talk, CancellationToken cancel)
    {
        // By the same clock as the ringing, since frames fall behind on a slow machine.
        var ringing = App.Frame.Delay(IncomingCall.MaxSeconds, cancel, Clock.Real);
        while (talk.IsNew && Feed.IsAlone)
        {
            var state = CallState();
            if (state == Label.TalkDeclined)
            {
                End(state);
                return;
            }
            ShowNote(state);
            await App.Frame.Until(() => !Feed.IsAlone || CallState() != state, cancel);
        }
        while (true)
        {
            await App.Frame.Until(() => !Feed.IsAlone, cancel);
            _callNote.Active = false;
            await App.Frame.Until(() => Feed.IsAlone, cancel);
            var note = Label.TalkAlone;
            if (talk.IsNew && IsRinging())
            {
                ShowNote(Label.TalkCalling);
                await App.Frame.Until(() => !Feed.IsAlone || !IsRinging(), cancel);
                if (!Feed.IsAlone)
                    continue;
                if (Host.Get<TalkSheet>().IsDeclined(talk.VosselId))
                    note = Label.TalkDeclined;
            }
            ShowNote(note);
            if (!Feed.IsForTwo)
                continue;
            await App.Frame.Until(() => !Feed.IsAlone, SecondsToReturn, cancel);
            if (!Feed.IsAlone)
                continue;
            End(Label.TalkEnded);
            return;
        }

        bool IsRinging() => Host.Get<TalkSheet>().IsRinging(talk.VosselId);

        // Whoever is busy may decline long after the first ring.
        string CallState() =>
            Host.Get<TalkSheet>().IsDeclined(talk.VosselId) ? Label.TalkDeclined
            : Host.Get<TalkSheet>().IsUnheard(talk.VosselId) ? Label.TalkAway
            : Host.Get<TalkSheet>().HasNobodyToCall ? Label.TalkNobody
            : ringing.IsCompleted && !IsRinging() ? Label.TalkUnanswered
            : Label.TalkCalling;
    }

    private void ShowNote(string label)
    {
        _callNoteText.Text = Localizer.GetString(label);
        _callNote.Active = true;
    }

    /// <summary>Leads back to where the user was, and says why. Whoever is just about to hang up must not press what comes into sight there.</summary>
    private static void End(string reason)
    {
        Host.ShowToast(Localizer.GetString(reason));
        App.Ui.GuardFirstMoment(awaitsPause: false);
        Close();
    }

    private static void Close() => Host.SendToView("VantorView", "RequestClose");

    private async Task LeaveAsync()
    {
        if (_talk is not { VosselId: var vosselId })
            return;
        _talk = null;
        CancellationTokenSourceHelper.SafeRelease(ref _talking);
        Hide();
        try
        {
            await Host.CallAsUserAsync("v2/vossel/leave", new { vosselId }, Lifetime);
        }
        catch (HttpRequestException)
        {
            // The servers notice by themselves that the sockets are gone.
        }
    }
}
