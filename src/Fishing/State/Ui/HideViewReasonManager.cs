namespace Tesmira.Fishing;

public enum HideViewReason
{
    NowCasting,
    NowCountDownInMarina,
    NowPlayingBellwickEffect,
    NowTransition,
    NowTransitionInLocation,
    OpenUnmanagedLargeBannerView,
    OpenLocationSelectView,
    OpenMaintenanceDialog,
    OpenMedalQuickView,
    OpenModalsManagePresenter,
    OpenPictureBookView,
    OpenSettingView,
    OpenTeamBattleMatchingView,
    OpenTutorial,
    OpenMedalGeneratorDirection,
}

/// <summary>The reasons for which the game's ordinary views must stay hidden at the moment.</summary>
public sealed class HideViewReasonManager : IDisposable
{
    private static readonly TimeSpan AutoRemoveCheckInterval = TimeSpan.FromSeconds(5);

    private readonly Dictionary<HideViewReason, List<Func<bool>>> _reasons = [];
    private readonly ReactiveProperty<bool> _isClear = new(true);
    private readonly SerialDisposable _expiryTimer = new();

    /// <summary>True while there is no reason. Fires at every change of the reasons, even if the value stays the same.</summary>
    public ReadOnlyReactiveProperty<bool> OnChanged => _isClear;

    /// <param name="removeCondition">A safety net, checked every five seconds: the reason is removed if it returns true.</param>
    public void Add(HideViewReason reason, Func<bool>? removeCondition = null)
    {
        if (_reasons.Count == 0)
            _expiryTimer.Disposable = Observable.Interval(AutoRemoveCheckInterval).Subscribe(_ => RemoveExpired());
        var isNew = _reasons.TryAdd(reason, []);
        if (removeCondition is not null)
            _reasons[reason].Add(removeCondition);
        if (isNew)
            Notify();
    }

    public void Remove(HideViewReason reason)
    {
        if (_reasons.Remove(reason))
            Notify();
    }

    public bool IsActive(params ReadOnlySpan<HideViewReason> reasons)
    {
        foreach (var reason in reasons)
            if (_reasons.ContainsKey(reason))
                return true;
        return false;
    }

    public bool IsActiveIfIgnoreReasons(params ReadOnlySpan<HideViewReason> ignored)
    {
        foreach (var reason in _reasons.Keys)
            if (!ignored.Contains(reason))
                return true;
        return false;
    }

    public void Clear()
    {
        _reasons.Clear();
        Notify();
    }

    public void Dispose() => Clear();

    private void RemoveExpired()
    {
        var hasExpired = false;
        // One at a time: a condition may ask which reasons are left.
        foreach (var (reason, conditions) in _reasons.ToArray())
        {
            if (conditions.Exists(static holds => holds()))
                hasExpired |= _reasons.Remove(reason);
        }
        if (hasExpired)
            Notify();
    }

    private void Notify()
    {
        if (_reasons.Count == 0)
            _expiryTimer.Disposable = null;
        _isClear.OnNext(_reasons.Count == 0);
    }
}
