namespace Tesmira.MiniGames;

/// <summary>A game's own sounds, by file name.</summary>
public sealed class GameSounds(MultiGameSoundService service, string serviceName, CancellationToken lifetime)
{
    /// <summary>Seconds of an effect that matter; what follows is echo.</summary>
    private const float Stroke = 0.2f;
    private readonly Dictionary<string, AudioSource> _effects = [];

    /// <summary>Who presses twice at once hears it once.</summary>
    public void PlaySe(string fileName, float delay = 0)
    {
        var last = _effects.GetValueOrDefault(fileName);
        if (last == null || !last.IsPlaying || last.Position > Stroke)
            PlayAsync().Forget();

        async Task PlayAsync()
        {
            await App.Frame.Delay(delay, lifetime);
            _effects[fileName] = await service.PlaySeAsync(serviceName, fileName, 0, lifetime);
        }
    }

    /// <summary>Together with whatever plays. All party games share these: turn, right, wrong, win, night and morning.</summary>
    public void PlayShared(string name) => service.PlaySeAsync(Party.SharedFolder, $"{name}.wav", 0, lifetime).Forget();

    /// <summary>Sounds together with whatever plays.</summary>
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
