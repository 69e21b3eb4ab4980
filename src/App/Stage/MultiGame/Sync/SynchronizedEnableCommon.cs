namespace Tesmira.Features;

/// <summary>Tells the others whether this object is active on the owner's device. Acting on it is up to the subscribers.</summary>
public class SynchronizedEnableCommon : Component
{
    [Authored]
    private readonly string _synchronizedKey = "";

    private readonly Subject<bool> _enable = new();

    public Observable<bool> EnableSynchronizedValueObservable => _enable;

    /// <param name="isChaiseHost">True to follow the owner's device, false on the owner's device itself.</param>
    public void SetEnableBehaviour(bool isChaiseHost)
    {
        if (_synchronizedKey == "")
            return;
        var value = new SynchronizedValue<bool>(_synchronizedKey);
        if (isChaiseHost)
            value.GetReactivePropertyOfHost().Subscribe(_enable.OnNext).AddTo(this);
        else
            Owner.Activated.Merge(Owner.Deactivated).Subscribe(_ => SendStateAsync(value).Forget()).AddTo(this);
    }

    /// <summary>Waits for the connection. Otherwise an object that is deactivated without one would stay active for the others.</summary>
    private async Task SendStateAsync(SynchronizedValue<bool> value)
    {
        if (!SynchronizedValue.Instance.CanSend)
            await App.Frame.Until(() => SynchronizedValue.Instance.CanSend, Lifetime);
        value.SetValue(Owner.ActiveInScene);
    }
}
