/*
 * Looks up a world by its service name ahead of time and switches to it when the action is
 * invoked. SetupAsync stores the found target, and OnInvokeAction hands it to SwitchAsync unless a
 * switch is already running. Until a lookup has found a target, an invocation does nothing.
 */
namespace Tesmira.Worlds;

/// <summary>Takes the live to another world. The world's settings file can point it elsewhere by its id.</summary>
public sealed class WorldSwitchAction : WorldAction, IWorldSwitcherTarget
{
    [Inject]
    private readonly WorldSwitcher _worldSwitcher;

    [Inject]
    private readonly WorldGameLookup _lookup;

    [Inject]
    private readonly WorldMatchManager _worldMatchManager;

    [Inject]
    private readonly IWorldLiveService _liveService;

    [Inject]
    private readonly WorldGameContextHolder _contextHolder;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    private LiveGameForPrepare? _targetLiveGame;
    private bool _isSwitching;

    [Authored]
    public string Id { get; private set; } = "";

    [Authored]
    public string SwitchServiceName { get; private set; } = "";

    public async Task SetupAsync(string serviceName, CancellationToken cancellationToken)
    {
        // Set before the await, so that a later call can outdate this one. If A is requested and
        // then B, the result for A is dropped even when it arrives last.
        SwitchServiceName = serviceName;
        var target = await _lookup.FindAsync(serviceName, cancellationToken);
        // The settings may have named another world meanwhile.
        if (serviceName == SwitchServiceName)
            _targetLiveGame = target;
    }

    protected override void OnStart()
    {
        if (SwitchServiceName != "")
            SetupAsync(SwitchServiceName, Lifetime).Forget();
    }

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        if (!_isSwitching && _targetLiveGame is { } target)
            SwitchAsync(target).Forget();
    }

    private async Task SwitchAsync(LiveGameForPrepare target)
    {
        // Runs before the first await, so the flag is already set when OnInvokeAction returns, and
        // a second invocation is ignored.
        _isSwitching = true;
        try
        {
            // Sent before the switch, while the context still describes the world that is being
            // left.
            _nativeInterfaceOutput.SendEvent(
                NativeEventWorldEventLog.MakeWorldSwitchEvent(
                    _contextHolder.GameContext.LiveGame.GameId,
                    _liveService.MediaId,
                    target.GameId,
                    _liveService.ViewCount.CurrentValue,
                    _worldMatchManager.Me?.Role
                )
            );
            // The switch isn't cancelled with this world, which it ends.
            await _worldSwitcher.SwitchWorldAsync(target, CancellationToken.None);
        }
        finally
        {
            // Also reached when the switch fails, so that the action can be invoked again.
            _isSwitching = false;
        }
    }
}
