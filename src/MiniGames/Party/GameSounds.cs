namespace Tesmira.MiniGames;

/// <summary>A game's own sounds, by file name.</summary>
public sealed class GameSounds(MultiGameSoundService service, string serviceName, CancellationToken lifetime)
{
    /// <summary>The seconds during which an effect isn't started again. After that, only its echo is left.</summary>
    private const float MinRepeatSeconds = 0.2f;
    private readonly Dictionary<string, AudioSource> _effects = [];

    /// <summary>Plays an effect only once if it is requested twice in quick succession.</summary>
    public void PlaySe(string fileName, float delay = 0)
    {
        var last = _effects.GetValueOrDefault(fileName);
        if (last == null || !last.IsPlaying || last.Position > MinRepeatSeconds)
            PlayAsync().Forget();

        async Task PlayAsync()
        {
            await App.Frame.Delay(delay, lifetime);
            _effects[fileName] = await service.PlaySeAsync(serviceName, fileName, 0, lifetime);
        }
    }

    /// <summary>Plays a sound that all party games share, without stopping others: turn, right, wrong, win, night or morning.</summary>
    public void PlayShared(string name) => service.PlaySeAsync(Party.SharedFolder, $"{name}.wav", 0, lifetime).Forget();

    /// <summary>Plays a sound without stopping others.</summary>
    public void MixSe(string fileName, float volume) => SetVolumeAsync(service.PlaySeAsync(serviceName, fileName, 0, lifetime), volume).Forget();

    public void PlayJingle(string fileName, float volume) =>
        SetVolumeAsync(service.PlayJingleAsync(serviceName, fileName, 0, lifetime), volume).Forget();

    private static async Task SetVolumeAsync(Task<AudioSource> playing, float volume)
    {
        var source = await playing;
        if (source != null)
            source.Volume = volume;
    }
}
