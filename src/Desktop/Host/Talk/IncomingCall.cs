namespace Tesmira.Desktop;

/// <summary>Rings when somebody has opened a talk, over whatever the user is doing, and joins it with one tap.</summary>
internal sealed class IncomingCall : HostScreen
{
    private const string RingSound = MyResources.Root + "Sounds/SE/ring.wav";
    private const float SecondsBetweenRings = 2;
    private const int MaxRings = 15;

    /// <summary>How long a call rings.</summary>
    public const float MaxSeconds = MaxRings * SecondsBetweenRings;

    [Authored]
    private readonly HostPicture _callerFace;

    [Authored]
    private readonly TextGraphic _callerName;

    [Authored]
    private readonly Button _joinCallButton;

    /// <summary>The calls that have rung, or that the user has answered in the list.</summary>
    private readonly HashSet<int> _noticed = [];

    /// <summary>The calls that the user was told of while on air or in another talk. They ring afterwards.</summary>
    private readonly HashSet<int> _announced = [];

    private readonly HashSet<string> _missed = [];

    /// <summary>The talks whose call hasn't rung yet, because the user was busy.</summary>
    private OpenTalk[] _waiting = [];
    private string _vosselId = "";
    private int _rings;

    /// <summary>Who has called in vain since the user last saw the talks; empty if nobody has.</summary>
    public string Missed => string.Join(", ", _missed);

    private static TalkSheet Talks => Host.Get<TalkSheet>();

    /// <summary>A live would end, and a newcomer has no avatar to talk with. The call rings afterwards if it still goes on.</summary>
    private static bool IsBusy => QuitQuestion.MediaId != 0 || (HostApp.IsViewOpen && Host.LaunchOption.Type == "SignUp");

    public override void Install()
    {
        On(_joinCallButton, JoinAsync);
        FollowAsync().Forget();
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
        // Their own talk may go on when they have left it.
        Notice(talks.Where(static talk => Host.Get<TalkScreen>().IsIn(talk.VosselId)));
        RememberEnded(talks);
        var seesTalks = Talks.IsShown || Host.Get<TalkScreen>().IsTalking;
        if (IsShown && (_rings == MaxRings || IsBusy || seesTalks || !talks.Any(talk => talk.VosselId == _vosselId)))
        {
            Hide();
            if (!Talks.IsShown && !Host.Get<TalkScreen>().IsIn(_vosselId))
                Remember(_callerName.Text);
        }
        else if (
            !IsShown
            && !seesTalks
            && !IsBusy
            && !Interruption.IsBusy
            && !Interruption.IsWriting
            && talks.FirstOrDefault(talk => !_noticed.Contains(talk.Call)) is { } call
        )
            ShowCall(call);
        else if (QuitQuestion.MediaId != 0)
            Announce(talks, Label.TalkCallOnAir);
        else if (Host.Get<TalkScreen>().IsTalking)
            Announce(talks, Label.TalkCallInTalk);
        if (!IsShown)
            return;
        Show(); // in front again, since the results of a live open after the call that has waited for its end
        _rings++;
        PlayRingAsync().Forget();
    }

    /// <summary>These calls needn't ring any more.</summary>
    public void Notice(IEnumerable<OpenTalk> talks) => _noticed.UnionWith(talks.Select(static talk => talk.Call));

    /// <summary>A talk that has ended before its call could ring is a missed call.</summary>
    private void RememberEnded(OpenTalk[] talks)
    {
        var ended = _waiting.Where(talk => !_noticed.Contains(talk.Call) && !talks.Any(other => other.VosselId == talk.VosselId)).ToArray();
        _waiting = [.. talks.Where(talk => !_noticed.Contains(talk.Call))];
        foreach (var talk in ended)
            Remember(talk.Names);
    }

    /// <summary>Marks the tile of the talks until the user has seen who called.</summary>
    private void Remember(string names)
    {
        _missed.Add(names);
        Host.Get<FrontPage>().Fill();
    }

    /// <summary>Returns who has called in vain, and forgets them.</summary>
    public string TakeMissed()
    {
        var missed = Missed;
        _missed.Clear();
        if (missed != "")
            Host.Get<FrontPage>().Fill();
        return missed;
    }

    private void Announce(OpenTalk[] talks, string label)
    {
        foreach (var talk in talks.Where(talk => !_noticed.Contains(talk.Call) && _announced.Add(talk.Call)))
            Host.ShowToast(Localizer.GetFormattedString(label, talk.Names));
    }

    private void ShowCall(OpenTalk call)
    {
        _noticed.Add(call.Call);
        _vosselId = call.VosselId;
        _rings = 0;
        _callerFace.Show(call.IconUrl);
        _callerName.Text = call.Names;
        Show();
        App.Ui.GuardFirstMoment();
    }

    private async Task JoinAsync()
    {
        // While they answer whether to leave what they do, another call may ring.
        var vosselId = _vosselId;
        Hide();
        if (App.UnsavedWork.HasEdits)
        {
            if (await MainInstaller.View.Resolve<DialogFactory>().ConfirmDiscardAsync(Lifetime))
                Join(vosselId);
        }
        else if (Host.Get<LiveViewer>().IsAmongOthers)
            await Host.Get<LeaveQuestion>().AskAsync(Label.LiveConfirmLeave, () => Join(vosselId), Lifetime);
        else
            Join(vosselId);
    }

    private static void Join(string vosselId)
    {
        // A direct start would put the user on air again without a question.
        var left = HostApp.IsViewOpen && !DirectStartLiveLaunchOptions.MatchType(Host.LaunchOption) ? Host.LaunchOption : null;
        Host.LeaveViewFor(() => TalkAsync(vosselId, left).Forget());
    }

    /// <summary>
    /// The pages and sheets that would cover the talk, the front one last. Those with a canvas of their own belong to what the view shows.
    /// </summary>
    private static HostScreen[] FindCovers() =>
        [
            .. Host
                .Handlers.OfType<HostScreen>()
                .Where(static screen => screen is { IsShown: true } and not FrontPage && screen.Owner.Get<Canvas>() == null)
                .OrderBy(static screen => screen.Owner.SiblingIndex),
        ];

    /// <summary>
    /// After the call, the user finds again the sheets that were open, and the view as it was launched. If the call can't be joined, they find them at
    /// once.
    /// </summary>
    private static async Task TalkAsync(string vosselId, LaunchOption? left)
    {
        await Talks.JoinAsync(vosselId);
        var covers = FindCovers();
        if (!Host.Get<TalkScreen>().IsTalking)
        {
            Return();
            return;
        }
        foreach (var cover in covers)
            cover.PutAside();
        Host.GoAfterView(Return);

        void Return()
        {
            foreach (var cover in covers)
                cover.Show();
            if (left is not null)
                Host.Launch(left.Type, left.Param);
        }
    }

    private async Task PlayRingAsync()
    {
        if (await MyResources.LoadAudioClipAsync(RingSound, MyResources.FixedUnLoader, Lifetime) is { } clip)
            Owner.GetOrAdd<AudioSource>().PlayOnce(clip);
    }
}
