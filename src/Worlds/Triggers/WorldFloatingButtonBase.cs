namespace Tesmira.Worlds;

/// <summary>A button that stands in the world, shown only while the user can do what it offers.</summary>
public abstract class WorldFloatingButtonBase : Component
{
    [Inject]
    protected WorldAvatarManager AvatarManager { get; private set; }

    /// <summary>Emits when <see cref="CanInvoke"/> may have changed.</summary>
    protected virtual Observable<Unit> OnUpdated => Observable.Empty<Unit>();

    public void UpdateButton() => Owner.Active = CanInvoke();

    protected abstract bool CanInvoke();

    protected abstract void Invoke();

    protected override void OnCreate()
    {
        AvatarManager
            .OnAvatarAdded.Merge(AvatarManager.OnBeforeAvatarRemoved)
            .Where(static avatar => avatar.WorldPlayer.IsMyAvatar)
            .AsUnitObservable()
            .Merge(OnUpdated)
            .Prepend(Unit.Default)
            .Subscribe(_ => UpdateButton())
            .AddTo(this);
        Owner.Require<Button>().Clicked.Where(_ => CanInvoke()).Subscribe(_ => Invoke()).AddTo(this);
    }
}
