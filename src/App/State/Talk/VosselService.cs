using System.Text.Json;

namespace Tesmira.Features;

/// <summary>The talk that the view was opened for, as the host reports it: its members, their switches and their loudness.</summary>
public sealed class VosselService(
    NativeEventInputBroadcaster host,
    AppDataHolder appDataHolder,
    INativeInterfaceOutput nativeInterfaceOutput,
    VosselRepository repository,
    AppLifecycleService appLifecycleService,
    ErrorHandler errorHandler
)
{
    private static readonly Vossel EmptyVossel = new();
    private readonly ReactiveProperty<Vossel> _vossel = new(EmptyVossel);
    private readonly ReactiveProperty<bool> _isCalling = new();
    private readonly Dictionary<string, VosselChatterState> _states = [];
    private readonly Dictionary<string, int> _loudness = [];
    private readonly Subject<string> _stateChanged = new();
    private readonly Subject<string> _loudnessChanged = new();
    private readonly CompositeDisposable _subscriptions = [];
    private string? _vosselId;

    public bool IsActive => VosselLaunchOption.MatchType(appDataHolder.LaunchOption);

    /// <summary>True from the start until the states of two members have arrived.</summary>
    public ReadOnlyReactiveProperty<bool> IsCalling => _isCalling;
    public ReadOnlyReactiveProperty<Vossel> Vossel => _vossel;

    /// <summary>Emits the id of the member whose switches have changed.</summary>
    public Observable<string> OnChatterStateChanged => _stateChanged;

    /// <summary>Emits the id of the member whose loudness has arrived.</summary>
    public Observable<string> OnChatterLoudnessChanged => _loudnessChanged;

    public VosselChatterState GetChatterState(string pumloId) => _states.GetValueOrDefault(pumloId);

    public int GetChatterLoudness(string pumloId) => _loudness.GetValueOrDefault(pumloId);

    /// <summary>Follows this talk until the view closes, and tells the host that it may begin.</summary>
    public void Start(string vosselId)
    {
        if (vosselId == _vosselId)
            return;
        Stop();
        _isCalling.Value = true;
        _vosselId = vosselId;
        appLifecycleService.OnClosing.Subscribe(_ => Stop()).AddTo(_subscriptions);
        host.NativeEventInputVossel.Subscribe(HandleEvent).AddTo(_subscriptions);
        // Must come last, since the host then begins to send the talk's events.
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeVosselReadyEvent());
    }

    private static T Read<T>(string json)
        where T : struct
    {
        try
        {
            return ServerJson.Read<T>(json);
        }
        catch (JsonException)
        {
            return default;
        }
    }

    private void Stop()
    {
        _vossel.Value = EmptyVossel;
        _vosselId = "";
        _states.Clear();
        _loudness.Clear();
        _subscriptions.Clear();
        _isCalling.Value = false;
    }

    private void HandleEvent(NativeEventInput input)
    {
        if (input.Param.GetValueOrDefault("json") is not string { Length: > 0 } json)
            return;
        if (input.EventAction == NativeEventInput.Action.NotifyStatus)
            UpdateStatus(json);
        else if (input.EventAction == NativeEventInput.Action.NotifyChatter)
            UpdateChatterState(Read<NativeVosselChatterState>(json));
        else if (input.EventAction == NativeEventInput.Action.NotifyChatterLoudness)
            UpdateChatterLoudness(Read<NativeVosselChatterLoudness>(json));
    }

    private void UpdateStatus(string json)
    {
        var response = repository.EvaluateFetchVosselResponse(json);
        if (errorHandler.Accepts(response) && response.Result?.Payload is { } vossel && vossel.VosselId == _vosselId)
            _vossel.Value = vossel;
    }

    private void UpdateChatterState(NativeVosselChatterState state)
    {
        if (state.PumloId is null)
            return;
        _states[state.PumloId] = new VosselChatterState(state.IsMicMuted, state.IsVideoMuted, state.IsMiniplayer);
        if (_states.Count > 1)
            _isCalling.Value = false;
        _stateChanged.OnNext(state.PumloId);
    }

    private void UpdateChatterLoudness(NativeVosselChatterLoudness loudness)
    {
        if (loudness.PumloId is null)
            return;
        _loudness[loudness.PumloId] = loudness.Percentage;
        _loudnessChanged.OnNext(loudness.PumloId);
    }
}
