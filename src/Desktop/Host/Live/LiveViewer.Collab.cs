using System.Net.Http;
using CollabMessage = Tesmira.Tesmira.Api.LiveStatusGetResponse.Types.Media.Types.Collab;

namespace Tesmira.Desktop;

// Asking to join, being a guest, and leaving the stage.
internal sealed partial class LiveViewer
{
    [Authored]
    private readonly Button _joinButton;

    [Authored]
    private readonly Button _waitingButton;

    /// <summary>Says the same in place of the live's title, where no sheet covers it.</summary>
    [Authored]
    private readonly SceneObject _asked;

    [Authored]
    private readonly Button _leaveButton;

    [Authored]
    private readonly Button _guestMicButton;

    [Authored]
    private readonly SceneObject _guestMicOn;

    [Authored]
    private readonly SceneObject _guestMicOff;

    /// <summary>The live that the servers chose for a random collab. The user asks to join as soon as it has loaded.</summary>
    private int _matchedMediaId;
    private bool _hasLeftByChoice;

    /// <summary>Cancelled when the user is no longer a guest. Null for all others.</summary>
    private CancellationTokenSource? _onStage;

    /// <summary>Whether the user has asked to join. The servers may know of it before a status says so.</summary>
    private bool _hasApplied;

    public override IEnumerable<FrontPageEntry> Entries =>
        [new("RandomCollab", "Icons/shuffle_fill", Label.HostRandomCollab, Order: 25, () => MatchAsync().Forget())];

    private static HostMicrophone Microphone => Host.Get<HostMicrophone>();

    private bool IsGuest => StateOf(_status?.Media.Collab) == CollabGuestState.Join;

    /// <summary>Whether the user is on stage, or waits for the owner to let them in.</summary>
    private bool HasAsked => StateOf(_status?.Media.Collab) is CollabGuestState.Apply or CollabGuestState.Join;

    private static CollabGuestState StateOf(CollabMessage? collab) => (CollabGuestState)(collab?.State ?? 0);

    private void InstallCollab()
    {
        On(_joinButton, JoinAsync);
        On("CollabBottomSheet", "Open", _ => _joinButton.Owner.Active && IsShown ? JoinAsync() : Task.CompletedTask);
        On(_waitingButton, LeaveCollab);
        On(_leaveButton, () => Host.Get<LeaveQuestion>().AskAsync(Label.LiveConfirmCollabExit, LeaveCollab, _onStage!.Token));
        On(_guestMicButton, () => Microphone.SwitchAsync(Microphone.IsMuted.CurrentValue, _watching!.Token));
        Microphone
            .IsMuted.Subscribe(isMuted =>
            {
                _guestMicOn.Active = !isMuted;
                _guestMicOff.Active = isMuted;
            })
            .AddTo(this);
    }

    private void ShowJoinButton()
    {
        var collab = _status?.Media.Collab;
        _joinButton.Owner.Active = collab?.GuestsLimit > 0 && !_isSilenced && StateOf(collab) is CollabGuestState.None or CollabGuestState.Left;
    }

    private void ShowCollab(CollabMessage? before, CollabMessage? collab)
    {
        var state = StateOf(collab);
        if (state == CollabGuestState.Join)
            _onStage ??= new CancellationTokenSource();
        else
            CancellationTokenSourceHelper.SafeRelease(ref _onStage);
        ShowJoinButton();
        _waitingButton.Owner.Active = state == CollabGuestState.Apply;
        _asked.Active = _waitingButton.Owner.Active;
        _title.Owner.Active = !_asked.Active;
        _leaveButton.Owner.Active = state == CollabGuestState.Join;
        _guestMicButton.Owner.Active = state == CollabGuestState.Join;
        if (state == CollabGuestState.Left && StateOf(before) is CollabGuestState.Apply or CollabGuestState.Join && !_hasLeftByChoice)
            Host.ShowToast(Localizer.GetString(StateOf(before) == CollabGuestState.Apply ? Label.HostCollabRefused : Label.HostCollabRemoved));
        if (_matchedMediaId == _mediaId)
            JoinAsync().Forget();
        _matchedMediaId = 0;
    }

    /// <summary>A user who does not allow the microphone can still be a silent guest.</summary>
    private async Task JoinAsync()
    {
        var mediaId = _mediaId;
        var watching = _watching!.Token;
        if ((_status?.Media.Collab.HasPassword == true ? await Host.Get<CollabPassword>().AskAsync(watching) : "") is not { } password)
            return;
        if (!Host.Settings.MayListen)
            await Microphone.SwitchAsync(isOn: !Host.Get<MicrophoneQuestion>().IsAnswered, watching);
        if (!Host.Get<MicrophoneQuestion>().IsAnswered)
            return;
        _hasLeftByChoice = false;
        if (await Host.AwaitWithSpinnerAsync(ApplyAsync(mediaId, password)) && _mediaId == mediaId)
            Host.Get<LiveStatusPush>().Follow(mediaId, isViewer: true);
    }

    /// <summary>If the user leaves the live before the response, the request is withdrawn, even if the response was lost.</summary>
    private async Task<bool> ApplyAsync(int mediaId, string password)
    {
        _hasApplied = true;
        var hasAsked = await CallAsync("v1/collab/request_apply", new { mediaId = $"{mediaId}", password });
        if (_mediaId != mediaId)
            await LeaveWithViewAsync(mediaId);
        return hasAsked;
    }

    private void LeaveCollab()
    {
        _hasLeftByChoice = true;
        if (HasAsked)
            Host.AwaitWithSpinnerAsync(CallAsync("v1/collab/leave_guest", new { mediaId = $"{_mediaId}", Host.PumloId })).Forget();
    }

    /// <summary>Retries, since others see the guest until the servers know that they have left. Stops if the user is back in the live.</summary>
    private async Task LeaveWithViewAsync(int mediaId)
    {
        try
        {
            await RetryAsync(
                () =>
                    _mediaId == mediaId
                        ? Task.FromResult<byte[]>([])
                        : Host.CallAsUserAsync("v1/collab/leave_guest", new { mediaId = $"{mediaId}", Host.PumloId }, Lifetime),
                Lifetime
            );
        }
        catch (HttpRequestException)
        {
            // The live is over, or the servers will notice by themselves that the guest has gone.
        }
    }

    private async Task MatchAsync()
    {
        try
        {
            _matchedMediaId = (await Host.AwaitWithSpinnerAsync(Host.CallAsUserAsync<Match>("v1/collab/random_match", new { }, Lifetime))).MediaId;
            if (_matchedMediaId == 0)
                Host.ShowToast(Localizer.GetString(Label.HostCollabNoMatch));
            else
                Host.Launch("ClientRenderingViewer", new { MediaId = _matchedMediaId });
        }
        catch (HttpRequestException error)
        {
            Host.ShowToast(error);
        }
    }

    /// <param name="MediaId">0 when nobody is looking for a guest.</param>
    private sealed record Match(int MediaId);
}
