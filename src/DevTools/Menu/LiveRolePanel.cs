/*
 * Shows the user's role in the live at the top of a panel and refreshes it at a fixed interval,
 * which subclasses share by overriding Refresh.
 */
namespace Tesmira.DevTools;

/// <summary>A panel that begins with the user's role in the live.</summary>
public abstract class LiveRolePanel : DebugPanel
{
    private const float UpdateInterval = 0.3f;

    [Inject]
    private readonly CollabSyncService _collabSyncService;

    [Inject]
    private readonly SarnetMotionSyncService _sarnetSyncService;

    private SceneObject? _role;
    private double _due;

    /// <summary>
    /// Overrides must call this first, since Refresh relies on the piece made here.
    /// </summary>
    protected override void Build() => _role = Content.AddPiece("Role", "PlayerStatus");

    protected override void OnUpdate()
    {
        if (App.Time.Now < _due)
            return;
        _due = App.Time.Now + UpdateInterval;
        Refresh();
    }

    protected virtual void Refresh()
    {
        // Guest mode is tested first, so it wins when the user also counts as a viewer.
        var (role, color) =
            _collabSyncService.GuestMode.CurrentValue ? ("コラボ中", new Color(0, 1, 0))
            : _sarnetSyncService.IsViewer ? ("視聴中", new Color(0, 0, 1))
            : ("配信中", new Color(1, 0, 0));
        _role!.GetBelow<TextGraphic>()!.Text = role;
        _role.GetBelow<Image>()!.Color = color;
    }
}
