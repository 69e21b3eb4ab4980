namespace Tesmira.Features;

/// <summary>Shares whether this object is active.</summary>
public sealed class SynchronizedEnableCommon : Component
{
    [Authored]
    private readonly string _synchronizedKey = "";

    private readonly Subject<bool> _ofHost = new();
    private SynchronizedValue<bool>? _value;

    /// <summary>Whether the owner's object is active, for who follows them.</summary>
    public Observable<bool> EnableSynchronizedValueObservable => _ofHost;

    public void SetEnableBehaviour(bool isChaiseHost)
    {
        if (_synchronizedKey == "")
            return;
        _value = new(_synchronizedKey);
        if (isChaiseHost)
            _value.GetReactivePropertyOfHost().Subscribe(_ofHost.OnNext).AddTo(this);
    }

    protected override void OnEnable() => _value?.SetValue(true);

    protected override void OnDisable() => _value?.SetValue(false);
}
