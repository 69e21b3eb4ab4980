/*
 * Turns a polled settings file into on and off switches for objects in a stage. The control
 * manager's Setup gives each key one reactive byte, which the objects with that key follow, and
 * the remote manager's polling writes new codes into these bytes through UpdateState. Codes that
 * arrive before the control manager's Setup find no key and are dropped until a later poll brings
 * them again.
 */
namespace Tesmira.Worlds;

/// <summary>State codes by key, which switch the stage's remote-controlled objects.</summary>
public sealed class WorldObjectStateControlManager : IDisposable
{
    public const byte InitialState = 0;

    private readonly Dictionary<string, ReactiveProperty<byte>> _objectStates = [];

    public bool ExistStatefulObject => _objectStates.Count > 0;

    public void Setup(SceneObject worldStage)
    {
        // The array is taken before the loop, because Follow may switch scene objects on or off
        // while it runs.
        foreach (var stateObject in worldStage.GetAllBelow<WorldObjectStateObjectBase>(inactiveToo: true).ToArray())
        {
            // Objects with the same key share one property: TryAdd keeps the first and ignores the
            // new one.
            _objectStates.TryAdd(stateObject.Parameter.Key, new(InitialState));
            stateObject.Follow(_objectStates[stateObject.Parameter.Key]);
        }
    }

    /// <summary>A key that no object has is ignored.</summary>
    public void UpdateState(string key, byte value) => _objectStates.GetValueOrDefault(key)?.Value = value;

    public void Dispose()
    {
        foreach (var state in _objectStates.Values)
            state.Dispose();
        // Once this is cleared, a late UpdateState finds no key instead of a disposed property.
        _objectStates.Clear();
    }
}

/// <summary>Reads the objects' state codes from the world's settings file, so that operators can switch objects in a running world.</summary>
public sealed class WorldObjectStateRemoteControlManager(WorldObjectStateControlManager states, WorldPathUtil pathUtil, WorldSettingsPoller poller)
    : IDisposable
{
    private const string SettingsPath = "remote_control/remote_control_settings.json";
    private const float SettingsUpdateIntervalInitialSeconds = 60;

    private CancellationTokenSource? _polling;

    public void Setup(string serviceName) =>
        poller
            .PollAsync<WorldObjectStateSettings>(
                pathUtil.GetSettingsPath(serviceName, SettingsPath),
                SettingsUpdateIntervalInitialSeconds,
                Apply,
                CancellationTokenSourceHelper.Recreate(ref _polling)
            )
            .Forget();

    public void Dispose() => CancellationTokenSourceHelper.SafeRelease(ref _polling);

    private void Apply(WorldObjectStateSettings settings)
    {
        // A file without states changes nothing, and a key that it no longer lists keeps its last
        // code instead of going back to 0.
        foreach (var state in settings.States ?? [])
            if (state is { Key: not null })
                states.UpdateState(state.Key, (byte)state.Value);
    }
}

public sealed record WorldObjectStateSettings(float UpdateIntervalSeconds = 0, WorldObjectStateParameter?[]? States = null) : IWorldSettingsFile
{
    /// <summary>
    /// A file that omits the interval gives 0, which is clamped like other values.
    /// </summary>
    float IWorldSettingsFile.PollingSeconds => WorldPollingLimiter.ClampInterval(UpdateIntervalSeconds);
}

public sealed class WorldObjectStateParameter
{
    [Authored]
    public string Key { get; set; } = "";

    /// <summary>From 0 to 255.</summary>
    [Authored]
    public int Value { get; set; }
}
