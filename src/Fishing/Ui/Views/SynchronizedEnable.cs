namespace Tesmira.Fishing;

/// <summary>Tells the viewers whether this object is active on the owner's device. Acting on it is up to whoever listens.</summary>
public sealed class SynchronizedEnable : Component
{
    [Authored]
    private readonly string _synchronizedKey = "";

    private readonly Subject<bool> _enable = new();

    public Observable<bool> EnableSynchronizedValueObservable => _enable;

    public void SetEnableBehaviour(RoleType role)
    {
        if (_synchronizedKey == "")
            return;
        var value = Synchronized.Passing<bool>(_synchronizedKey);
        if (role == RoleType.Owner)
            Owner.Activated.Merge(Owner.Deactivated).Subscribe(_ => value.SetValue(Owner.ActiveInScene)).AddTo(this);
        else if (role == RoleType.Audience)
            value.GetReactivePropertyOfHost().Subscribe(_enable.OnNext).AddTo(this);
    }
}
