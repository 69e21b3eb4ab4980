namespace Tesmira.Desktop;

/// <summary>Music for the owner of a live. It plays on this machine, until the live ends or a game brings its own.</summary>
internal sealed class MusicSheet : RowSheet
{
    private static readonly (string Label, string Path)[] Tracks =
    [
        (Label.HostMusicEvening, "MultiGames/world_room/Sounds/BGM/quiet_evening.wav"),
        (Label.HostMusicMorning, "Sounds/BGM/bright_morning.wav"),
    ];

    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private AudioSource _player = null!;
    private string? _playing;

    public override void Install()
    {
        // The player is on the parent, since the sheet is inactive while it is hidden.
        _player = Owner.Parent!.Add<AudioSource>();
        _player.Loop = true;
        _player.IsMusic = true;
        On("BgmStreamingSettings", "Open", _ => ShowTracks());
        On("BgmStreamingPlayer", "Stop", _ => Stop());
        On("ClientRenderingStreamer", "Finish", _ => Stop());
    }

    protected override void OnDestroy() => _unLoader.Dispose();

    private void ShowTracks()
    {
        Open(Text(Label.StreamingSettingsListBgm), Text(Label.HostMusicNote));
        foreach (var (label, path) in Tracks)
            AddButton(
                AddRow(Text(label)),
                path == _playing ? "StopButton" : "PlayButton",
                Text(path == _playing ? Label.HostMusicStop : Label.HostMusicPlay),
                () => ToggleAsync(path)
            );
    }

    private async Task ToggleAsync(string path)
    {
        var next = path == _playing ? null : path;
        Stop();
        if (next is not null)
            await PlayAsync(next);
        if (IsShown)
            ShowTracks();
    }

    private async Task PlayAsync(string path)
    {
        _playing = path;
        var clip = await MyResources.LoadAssetBundleAsync<AudioClip>(MyResources.Root + path, _unLoader, Lifetime);
        // The user may have chosen another track, or stopped this one, while it was loading.
        if (_playing != path)
            return;
        _player.Clip = clip;
        _playing = clip == null ? null : path;
        _player.Play();
    }

    private void Stop()
    {
        _playing = null;
        _player.Stop();
    }
}
