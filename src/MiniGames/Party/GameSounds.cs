namespace Tesmira.MiniGames;

/// <summary>A game's own sounds, by file name.</summary>
public sealed class GameSounds(MultiGameSoundService service, string serviceName, CancellationToken lifetime)
{
    private AudioSource? _effect;

    /// <summary>One at a time: an effect that is asked for while another plays is dropped.</summary>
    public void PlaySe(string fileName, float delay = 0)
    {
        if (_effect == null || !_effect.IsPlaying)
            PlayAsync().Forget();

        async Task PlayAsync()
        {
            await App.Frame.Delay(delay, lifetime);
            _effect = await service.PlaySeAsync(serviceName, fileName, 0, lifetime);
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
