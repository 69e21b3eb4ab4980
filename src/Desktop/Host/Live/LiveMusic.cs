using System.Diagnostics;
using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>
/// Plays the music that the owner of a live has chosen. The servers keep the choice, and every program in the live plays the track from the same place:
/// only its number is sent, since all have the same content.
/// </summary>
internal sealed class LiveMusic : HostHandler
{
    private const float SecondsBetweenPolls = 1;

    /// <summary>The first track has the number 1; 0 is silence.</summary>
    public static readonly (string Label, string Path)[] Tracks =
    [
        (Label.HostMusicEvening, "MultiGames/world_room/Sounds/BGM/quiet_evening.wav"),
        (Label.HostMusicMorning, "Sounds/BGM/bright_morning.wav"),
    ];

    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private readonly ReactiveProperty<int> _track = new();
    private AudioSource _player = null!;
    private CancellationTokenSource? _following;

    /// <summary>The number of the track that plays.</summary>
    public ReadOnlyReactiveProperty<int> Track => _track;

    public override void Install()
    {
        _player = Owner.Add<AudioSource>();
        _player.Loop = true;
        _player.IsMusic = true;
        // The servers may know music already: if the owner's program crashed, the live went on, and so did its music.
        App.Frame.Watch(static () => QuitQuestion.MediaId).Where(static mediaId => mediaId != 0).Subscribe(Follow).AddTo(this);
        // A game brings its own music. A viewer's view says so too.
        On("BgmStreamingPlayer", "Stop", _ => Choose(0));
        On("ClientRenderingStreamer", "Finish", _ => Leave());
        On("VantorView", "Close", _ => Leave());
    }

    /// <summary>Plays the track to everybody in the user's own live, from its beginning.</summary>
    public void Choose(int track)
    {
        if (QuitQuestion.MediaId is not 0 and var mediaId)
            FollowAsync(mediaId, track, CancellationTokenSourceHelper.Recreate(ref _following)).Forget();
    }

    /// <summary>Plays what the owner of this live chooses.</summary>
    public void Follow(int mediaId) => FollowAsync(mediaId, choice: null, CancellationTokenSourceHelper.Recreate(ref _following)).Forget();

    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _following);
        _unLoader.Dispose();
    }

    private void Leave()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _following);
        _track.Value = 0;
        _player.Stop();
    }

    /// <summary>While the servers don't answer, nothing plays, since nobody would stop it.</summary>
    /// <param name="choice">What the owner has chosen, until the servers know it.</param>
    private async Task FollowAsync(int mediaId, int? choice, CancellationToken cancel)
    {
        if (choice is { } chosen)
            await PlayAsync(chosen, static () => 0, cancel);
        while (true)
        {
            var music = new Music(0, 0);
            var asked = Stopwatch.StartNew();
            try
            {
                music = await Timeouts.WaitAsync(
                    wait => Host.CallAsUserAsync<Music>("v1/live/music", new { mediaId, track = choice }, wait),
                    HostApp.StatusTimeoutSeconds,
                    cancel
                );
                choice = null;
            }
            catch (Exception error) when (error is HttpRequestException or TimeoutException)
            {
                App.Log.Info($"The music of the live is unknown now: {error.Message}");
            }
            cancel.ThrowIfCancellationRequested();
            await PlayAsync(music.Track, () => music.Seconds + asked.Elapsed.TotalSeconds, cancel);
            await App.Frame.Delay(SecondsBetweenPolls, cancel, Clock.Real);
        }
    }

    /// <param name="getSeconds">Where in the piece it begins. Called when the track has loaded, which may take a moment.</param>
    private async Task PlayAsync(int track, Func<double> getSeconds, CancellationToken cancel)
    {
        // A track that didn't load is tried again.
        if (track == _track.Value && _player.IsPlaying == track > 0)
            return;
        _track.Value = track;
        _player.Stop();
        if (track <= 0 || track > Tracks.Length)
            return;
        var clip = await MyResources.LoadAssetBundleAsync<AudioClip>(MyResources.Root + Tracks[track - 1].Path, _unLoader, cancel);
        if (clip == null)
            return;
        _player.Clip = clip;
        _player.Position = (float)(getSeconds() % clip.Length);
        _player.Play();
    }

    /// <summary>The track with this number is heard, or none for 0.</summary>
    [Step("music")]
    private static Task IsHeard(Journey journey, int track) =>
        journey.UntilAsync(() =>
            Host.Get<LiveMusic>() is var music && music._track.Value == track && music._player.IsPlaying == track > 0
                ? true
                : throw new InvalidOperationException($"Track {music._track.Value} is heard: {music._player.IsPlaying}.")
        );

    /// <param name="Seconds">How long the track has been playing.</param>
    private sealed record Music(int Track, double Seconds);
}
