/*
 * Keeps the switchers below a stage pointed at the worlds listed in a polled settings file. Setup
 * collects the switchers by Id and hands the poller a local Apply, which compares each file entry
 * with the switchers of that Id and sets up those whose target differs. The polling and the setups
 * it starts share one cancellation token, which Dispose releases.
 */
namespace Tesmira.Worlds;

/// <summary>Something in the scene that leads to another world.</summary>
public interface IWorldSwitcherTarget
{
    string Id { get; }

    /// <summary>The world that it leads to now.</summary>
    string SwitchServiceName { get; }

    Task SetupAsync(string serviceName, CancellationToken cancellationToken);
}

/// <summary>Points the stage's switchers at the worlds that the settings file names.</summary>
public sealed class WorldSwitcherManager(WorldPathUtil pathUtil, WorldSettingsPoller poller) : IDisposable
{
    private const float UpdateIntervalInitialSeconds = 30;

    private CancellationTokenSource? _polling;

    public void Setup(string serviceName, SceneObject worldStage)
    {
        var cancel = CancellationTokenSourceHelper.Recreate(ref _polling);
        // Several switchers may share an Id and then all follow the same entry. An Id that the
        // stage lacks gives an empty group, not an exception.
        var switchers = worldStage.GetAllBelow<IWorldSwitcherTarget>(inactiveToo: true).ToLookup(static switcher => switcher.Id);
        if (switchers.Count > 0)
            poller
                .PollAsync<SwitchersInfoResponse>(
                    pathUtil.GetSettingsPath(serviceName, "switchers/switchers_settings.json"),
                    UpdateIntervalInitialSeconds,
                    Apply,
                    cancel
                )
                .Forget();

        void Apply(SwitchersInfoResponse file)
        {
            // A missing list counts as empty, and the pattern below skips null entries and those
            // without an Id or a service name.
            foreach (var entry in file.Switchers ?? [])
                if (entry is { Id: { } id, ServiceName: { } target })
                    foreach (var switcher in switchers[id].Where(switcher => switcher.SwitchServiceName != target))
                        switcher.SetupAsync(target, cancel).Forget();
        }
    }

    public void Dispose() => CancellationTokenSourceHelper.SafeRelease(ref _polling);

    public sealed record SwitchersInfoResponse(float UpdateInterval = 0, SwitcherInfo?[]? Switchers = null) : IWorldSettingsFile
    {
        float IWorldSettingsFile.PollingSeconds => UpdateInterval;
    }

    public sealed record SwitcherInfo(string? Id = null, string? ServiceName = null);
}
