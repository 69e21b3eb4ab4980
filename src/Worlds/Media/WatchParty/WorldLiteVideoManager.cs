/*
 * Ties the single owner found below a stage to its screens and zones, and keeps it supplied with
 * settings. Setup comes first: until it finds a usable set there is no owner, and the other
 * methods do little more than remember the volume. From then on the polled file and the program's
 * pause state reach the owner through two local functions, both bound to one cancellation token.
 * Dispose cancels that token and closes the film.
 */
namespace Tesmira.Worlds;

/// <summary>Connects a stage's watch party to its screens and zones, and polls its settings file.</summary>
public sealed class WorldLiteVideoManager(WorldPathUtil pathUtil, WorldSettingsPoller poller, WorldApplicationPauseObserver pauseObserver)
    : IDisposable
{
    private const float InitialIntervalSeconds = 10;

    private CancellationTokenSource? _polling;
    private WorldLiteVideoOwner? _owner;
    /// <summary>
    /// Kept here so that a volume set before Setup still reaches the owner.
    /// </summary>
    private float _volume = 1;

    /// <summary>There is a watch party only with exactly one owner and at least one screen.</summary>
    public void Setup(string serviceName, SceneObject worldStage)
    {
        var screens = worldStage.GetAllBelow<WorldLiteVideoScreen>(inactiveToo: true).ToList();
        if (serviceName == "" || screens.Count == 0 || worldStage.GetAllBelow<WorldLiteVideoOwner>(inactiveToo: true).ToArray() is not [var owner])
            return;
        _owner = owner;
        screens.ForEach(static screen => screen.Setup());
        owner.AddScreens(screens);
        owner.SetAudioVolume(_volume);
        foreach (var zone in worldStage.GetAllBelow<WorldLiteVideoTriggerEvent>(inactiveToo: true))
            zone.VideoOwner = owner;
        var cancel = CancellationTokenSourceHelper.Recreate(ref _polling);
        pauseObserver.IsPaused.Subscribe(Follow).RegisterTo(cancel);
        poller
            .PollAsync<WorldLiteVideoSettings>(
                pathUtil.GetSettingsPath(serviceName, "videos/videos_settings.json"),
                InitialIntervalSeconds,
                ApplySettings,
                cancel
            )
            .Forget();

        void Follow(bool isPaused)
        {
            if (isPaused)
                owner.OnPaused();
            else
                owner.OnResumed();
        }

        void ApplySettings(WorldLiteVideoSettings file)
        {
            // An incomplete file is dropped, and the owner goes on with its earlier settings.
            if (file.IsComplete)
                owner.UpdateSettings(
                    file with
                    {
                        Medias = Array.ConvertAll(file.Medias, media => media with { Url = pathUtil.TranslateUrlTag(media.Url ?? "", serviceName) }),
                    }
                );
        }
    }

    public void SetAudioVolume(float volume)
    {
        _volume = volume;
        if (_owner != null)
            _owner.SetAudioVolume(volume);
    }

    public void Dispose()
    {
        // Polling ends before the film is closed, because settings that arrived later would open
        // it again.
        CancellationTokenSourceHelper.SafeRelease(ref _polling);
        if (_owner == null)
            return;
        _owner.ClearScreens();
        _owner.StopImmediately();
    }
}
