namespace Tesmira.Fishing;

/// <summary>The text keys of the dialog that closes the game for a maintenance.</summary>
public readonly record struct MaintenanceNotice(string TitleKey, string MessageKey);

/// <summary>Decides from the servers' replies when to count down to a maintenance, when it begins, and when it is over.</summary>
public sealed class MaintenanceWatch : IDisposable
{
    private const string SeasonTypeString = "SEASON";

    private readonly VodoAPIAdapter _apiAdapter;
    private readonly IDisposable _subscription;
    private readonly SerialDisposable _timer = new();
    private readonly ReactiveProperty<TimeSpan> _remainTime = new();
    private readonly Subject<MaintenanceNotice> _begun = new();
    private readonly Subject<Unit> _ended = new();
    private EntityMaintenance? _latest;

    public MaintenanceWatch(MaintenanceModel model, VodoAPIAdapter apiAdapter)
    {
        _apiAdapter = apiAdapter;
        _subscription = model.OnMaintenanceStatusChange.Subscribe(OnEntityChange);
    }

    /// <summary>The time until the start, as of the last announcement; zero without one.</summary>
    public ReadOnlyReactiveProperty<TimeSpan> OnChangeRemainTime => _remainTime;

    public Observable<MaintenanceNotice> OnBegun => _begun;

    /// <summary>The maintenance is over or was called off: the session starts again.</summary>
    public Observable<Unit> OnEnded => _ended;

    /// <summary>The owner's device calls this at the start: a season's maintenance closes the game as soon as it is listed.</summary>
    /// <returns>Whether there is one.</returns>
    public async Task<bool> InformMaintenances(CancellationToken cancellationToken)
    {
        var listed = await _apiAdapter.GetMaintenanceList(cancellationToken);
        if (listed.MaintenanceList?.Find(entry => entry.MaintenanceType == SeasonTypeString) is not { } season)
            return false;
        Begin("common_label_maintenance_announcement", season.TextLangKey);
        return true;
    }

    public void Dispose()
    {
        _subscription.Dispose();
        _timer.Dispose();
    }

    private void OnEntityChange(EntityMaintenance? entity)
    {
        if (entity?.EndTime == _latest?.EndTime && entity?.IsMaintenance == _latest?.IsMaintenance)
            return;
        _latest = entity;
        _timer.Disposable = null;
        if (entity is null)
        {
            _remainTime.Value = TimeSpan.Zero;
            _ended.OnNext(default);
            return;
        }
        var remaining = entity.StartTime - ObservableSystem.DefaultTimeProvider.GetUtcNow();
        if (entity.IsMaintenance || remaining <= TimeSpan.Zero)
        {
            Begin("common_label_maintenance", entity.TextLangKey);
            return;
        }
        _remainTime.Value = remaining;
        _timer.Disposable = Observable.Timer(remaining).Subscribe(_ => Begin("common_label_maintenance", entity.TextLangKey));
    }

    private void Begin(string titleKey, string? messageKey) =>
        _begun.OnNext(new(titleKey, string.IsNullOrEmpty(messageKey) ? "common_message_under_maintenance" : messageKey));
}
