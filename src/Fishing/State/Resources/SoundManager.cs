namespace Tesmira.Fishing;

/// <summary>Plays the game's music and sounds by name, at the volumes of the player's settings.</summary>
public sealed class SoundManager : IDisposable
{
    private const string MasterVolumeKey = "vodo_master_volume";
    private const float MasterVolume = 0.12f;

    /// <summary>At the usual master volume, the middle of the player's sliders is as loud as the app's other sounds.</summary>
    private const float GroupGain = 2 / MasterVolume;

    private readonly MultiGameSoundService _soundService;
    private readonly CancellationTokenSource _end = new();
    private readonly Dictionary<string, Managed> _managed = [];
    private readonly Dictionary<string, float> _resumeTimes = [];
    private readonly AudioGroup _bgmGroup = App.Audio.Group("VodoBgm");
    private readonly AudioGroup _seGroup = App.Audio.Group("VodoSe");
    private float _bgmVolume;
    private float _seVolume;
    private AudioSource? _bgmSource;
    private string _currentBgm = "";
    private string _ambience = "";
    private bool _isBgmEnding;

    public SoundManager(MultiGameSoundService soundService, VodoUserConfig config)
    {
        _soundService = soundService;
        _bgmVolume = config.BGMVolumeSettings;
        _seVolume = config.SEVolumeSettings;
        SetGroupVolumes(MasterVolume);
    }

    public string ServiceName { get; set; } = VodoResourceManager.DefaultServiceName;
    public bool IsPlayingAnyBGM => _bgmSource != null && _bgmSource.IsPlaying;

    /// <summary>Also the volume of environment sounds.</summary>
    public void SetBGMVolume(float volume)
    {
        _bgmVolume = volume;
        UpdateManagedVolumes();
        if (_bgmSource == null || _isBgmEnding)
            return;
        _bgmSource.KillTweens();
        _bgmSource.Volume = volume;
    }

    public void SetSEVolume(float volume)
    {
        _seVolume = volume;
        UpdateManagedVolumes();
    }

    /// <summary>The volume of the game's own sounds. Voices and gifts stay as they are.</summary>
    public void SetMasterVolume(float volume)
    {
        App.Preferences.Set(MasterVolumeKey, volume);
        App.Preferences.Save();
        SetGroupVolumes(volume);
    }

    public void PlaySE(string clipName) => PlaySE(clipName, 0).Forget();

    public async Task<AudioSource> PlaySE(string clipName, float delay, bool isEnvironment = false, float pitch = 1)
    {
        var source = await _soundService.PlayAdditionalSeAsync(ServiceName, clipName, delay, _end.Token);
        source.Volume = VolumeOf(isEnvironment);
        source.Group = _seGroup;
        source.Pitch = pitch;
        return source;
    }

    /// <summary>For a timeline, which has a source of its own.</summary>
    public void PlaySE(AudioClip clip, AudioSource source)
    {
        source.Volume = _seVolume;
        source.Group = _seGroup;
        source.PlayOnce(clip);
    }

    public void PlayManagementSE(
        string clipName,
        bool isEnvironment = false,
        bool isLoop = false,
        bool isReset = false,
        bool canMultiplePlay = false
    ) => PlayManagementSEAsync(clipName, isEnvironment, isLoop, isReset, canMultiplePlay).Forget();

    /// <summary>Plays a sound that can be stopped by its name. One that is still playing starts again, unless it may overlap itself.</summary>
    public async Task PlayManagementSEAsync(
        string clipName,
        bool isEnvironment = false,
        bool isLoop = false,
        bool isReset = false,
        bool canMultiplePlay = false
    )
    {
        // A loop that lost its entry could never be stopped.
        if (isReset || !canMultiplePlay || isLoop)
            StopManagementSE(clipName);
        var entry = new Managed(isEnvironment);
        _managed[clipName] = entry;
        entry.Source = await PlaySE(clipName, 0, isEnvironment);
        entry.Source.Loop = isLoop;
        if (entry.IsStopped)
            entry.Source.Stop();
    }

    /// <summary>Plays the ambience of a place, such as water and wind, instead of that of the last one.</summary>
    public void PlayAmbience(string clipName)
    {
        StopManagementSE(_ambience, isRemove: true);
        _ambience = clipName;
        if (clipName != "")
            PlayManagementSE(clipName, isEnvironment: true, isLoop: true);
    }

    /// <summary>Also stops one that is still loading.</summary>
    public void StopManagementSE(string clipName, bool isRemove = false)
    {
        if (!_managed.TryGetValue(clipName, out var entry))
            return;
        entry.IsStopped = true;
        if (entry.Source != null)
            entry.Source.Stop();
        if (isRemove)
            _managed.Remove(clipName);
    }

    public void StopAllmanagementSE()
    {
        foreach (var clipName in _managed.Keys)
            StopManagementSE(clipName);
        _managed.Clear();
    }

    public async Task<AudioSource?> PlayBGM(string id, float delay = 0, bool resumeBgm = false, float crossFadeDuration = 0.5f)
    {
        if (_bgmSource != null)
            _resumeTimes[_currentBgm] = _bgmSource.Position;
        var start = resumeBgm ? _resumeTimes.GetValueOrDefault(id, -1) : -1;
        _soundService.StopBgm(crossFadeDuration);
        var volume = _bgmVolume;
        var source = await _soundService.PlayAdditionalBgmAsync(ServiceName, id, volume, delay, start, crossFadeDuration, _end.Token);
        if (source == null)
            return null;
        _bgmSource = source;
        _currentBgm = id;
        _isBgmEnding = false;
        source.Group = _bgmGroup;
        // The slider may have moved while the music loaded.
        if (volume != _bgmVolume)
            SetBGMVolume(_bgmVolume);
        return source;
    }

    public void StopBGM(float duration = 0)
    {
        _isBgmEnding = true;
        _soundService.StopBgm(duration);
    }

    public void Dispose()
    {
        if (_end.IsCancellationRequested)
            return;
        _end.Cancel();
        StopAllmanagementSE();
        _resumeTimes.Clear();
        StopBGM(1);
    }

    private void SetGroupVolumes(float masterVolume)
    {
        _bgmGroup.Volume = masterVolume * GroupGain;
        _seGroup.Volume = masterVolume * GroupGain;
    }

    private float VolumeOf(bool isEnvironment) => isEnvironment ? _bgmVolume : _seVolume;

    private void UpdateManagedVolumes()
    {
        foreach (var entry in _managed.Values)
            if (entry.Source != null)
                entry.Source.Volume = VolumeOf(entry.IsEnvironment);
    }

    private sealed class Managed(bool isEnvironment)
    {
        public bool IsEnvironment => isEnvironment;
        public AudioSource? Source { get; set; }
        public bool IsStopped { get; set; }
    }
}
