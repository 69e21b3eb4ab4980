namespace Tesmira.Features;

/// <summary>A streamer's rank, as the gateway spells it.</summary>
public enum Rank
{
    Unknown,
    A,
    B,
    C3,
    C2,
    C1,
    D3,
    D2,
    D1,
    E,
}

/// <summary>Whether hands are tracked: the user's rank must allow it, and the user must want it.</summary>
public sealed class MediaPipeHolisticService : IDisposable
{
    private readonly ReactiveProperty<bool> _isAvailableRank = new();
    private readonly CompositeDisposable _subscriptions = [];
    private readonly StreamerRepository _streamerRepository;
    private string _checkedUser = "";

    public MediaPipeHolisticService(AppDataHolder appDataHolder, Preference preference, StreamerRepository streamerRepository)
    {
        _streamerRepository = streamerRepository;
        ShouldHandTracking = new ReactiveProperty<bool>(preference.GetBool(PreferenceKey.ShouldHandTracking, true));
        CanEnableHandTracking = _isAvailableRank.CombineLatest(ForceActivate, static (rank, forced) => rank || forced).ToReadOnlyReactiveProperty();
        IsHandTrackingMode = CanEnableHandTracking
            .CombineLatest(ShouldHandTracking, static (can, should) => can && should)
            .ToReadOnlyReactiveProperty();
        ForceActivate.Skip(1).Subscribe(forced => ShouldHandTracking.Value = forced).AddTo(_subscriptions);
        ShouldHandTracking
            .Subscribe(should =>
            {
                preference.SetBool(PreferenceKey.ShouldHandTracking, should);
                preference.SyncSave();
            })
            .AddTo(_subscriptions);
        appDataHolder
            .RemoteConfig.Select(config => config is { HandTrackingFeatureFlag: true } ? appDataHolder.PumloId : "")
            .SubscribeAwait(CheckAsync, AwaitOperation.Switch)
            .AddTo(_subscriptions);
    }

    public static IReadOnlyList<Rank> AvailableRankList { get; } = [Rank.A];

    public ReadOnlyReactiveProperty<bool> IsHandTrackingMode { get; }
    public ReadOnlyReactiveProperty<bool> CanEnableHandTracking { get; }
    public ReadOnlyReactiveProperty<bool> IsAvailableRank => _isAvailableRank;

    /// <summary>Whether the user wants hand tracking. It is stored between runs.</summary>
    public ReactiveProperty<bool> ShouldHandTracking { get; }

    /// <summary>Lets developers track hands whatever their rank. Also sets <see cref="ShouldHandTracking"/>.</summary>
    public ReactiveProperty<bool> ForceActivate { get; } = new();

    /// <summary>A failure, or a rank that is unknown, changes nothing.</summary>
    public async Task CheckUserRank(CancellationToken cancellationToken = default)
    {
        var response = await _streamerRepository.FetchUserOwnerAsync(cancellationToken);
        cancellationToken.ThrowIfCancellationRequested();
        if (response.Ok && Enum.TryParse(response.Result.RankInfo.Rank, out Rank rank))
            _isAvailableRank.Value = AvailableRankList.Contains(rank);
    }

    public void Dispose() => _subscriptions.Dispose();

    /// <summary>
    /// Checks the user's rank again. The host sends its configuration with every change of state, such as a muted microphone. For the same
    /// user, the last result stays valid until the new one arrives: otherwise the hands would drop and the camera close each time.
    /// </summary>
    /// <param name="user">Empty while the feature is off or nobody is signed in.</param>
    private async ValueTask CheckAsync(string user, CancellationToken cancellationToken)
    {
        if (user != _checkedUser)
        {
            _checkedUser = user;
            _isAvailableRank.Value = false;
        }
        if (user != "")
            await CheckUserRank(cancellationToken);
    }
}
