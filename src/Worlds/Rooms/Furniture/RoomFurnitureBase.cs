namespace Tesmira.Worlds;

/// <summary>Furniture that does something when a user taps it.</summary>
public interface IActionableFurniture
{
    void InvokeAction();
}

/// <summary>Furniture that the owner's device drives.</summary>
public interface IHostGimmickFurniture
{
    void Initialize(bool isHost);
}

/// <summary>All that comes from the furniture catalogue. Its mode is its state, which every device in the room shares; 0 is at rest.</summary>
public abstract class RoomFurnitureBase : Component
{
    private readonly Subject<bool> _onModeChanged = new();

    /// <summary>The highest mode, for a piece whose modes are only used by scripts.</summary>
    [Authored]
    private readonly int _maxMode;

    [Authored]
    public PlacementType PlacementType { get; set; }
    public long FurnitureId { get; set; }
    public int Mode { get; protected set; }

    /// <summary>True for a change that began on this device, so that the others must be notified.</summary>
    public Observable<bool> OnModeChanged => _onModeChanged;

    protected virtual int ModeCount => _maxMode + 1;

    public bool HasMode(long mode) => mode >= 0 && mode < ModeCount;

    /// <summary>A mode that the piece does not have is ignored.</summary>
    public void SetMode(int mode, bool shouldNotifyToRemote)
    {
        if (HasMode(mode))
            OnSetMode(mode, shouldNotifyToRemote);
    }

    protected virtual void OnSetMode(int mode, bool shouldNotifyToRemote) => ChangeMode(mode, shouldNotifyToRemote);

    protected void ChangeMode(int mode, bool shouldNotifyToRemote)
    {
        if (mode == Mode)
            return;
        Mode = mode;
        NotifyModeChanged(shouldNotifyToRemote);
    }

    protected void NotifyModeChanged(bool shouldNotifyToRemote) => _onModeChanged.OnNext(shouldNotifyToRemote);
}

/// <summary>The carpet, the garden or the view: it fills a slot of the room, and has no position of its own.</summary>
public sealed class RoomFurnitureEnvironment : RoomFurnitureBase;
