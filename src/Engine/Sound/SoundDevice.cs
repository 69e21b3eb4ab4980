using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>Feeds the loudspeakers from a thread of its own, a little ahead, so that a slow frame is not heard.</summary>
internal sealed unsafe class SoundDevice : IDisposable
{
    /// <summary>How much is mixed ahead: longer than a thread may oversleep, but so short that a button's click is not late.</summary>
    private const int TargetQueuedBytes = Mixer.ChunkLength * sizeof(float) * 5;
    private const int PollMilliseconds = 5;
    private readonly SDL_AudioStream* _stream;
    private readonly Mixer _mixer;
    private readonly Thread _thread;
    private volatile bool _ended;

    private SoundDevice(SDL_AudioStream* stream, Mixer mixer)
    {
        _stream = stream;
        _mixer = mixer;
        _thread = new Thread(Feed)
        {
            Name = "Sound",
            IsBackground = true,
            Priority = ThreadPriority.Highest,
        };
        _thread.Start();
    }

    /// <summary>The system's loudspeakers, even after the user has switched them; null and the reason when there are none.</summary>
    public static SoundDevice? Open(Mixer mixer, out string? reason)
    {
        var format = new SDL_AudioSpec
        {
            format = SDL_AUDIO_F32,
            channels = 2,
            freq = Mixer.SampleRate,
        };
        var stream = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO)
            ? SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &format, null, IntPtr.Zero)
            : null;
        reason = stream == null ? SDL_GetError() : null;
        return stream == null || !SDL_ResumeAudioStreamDevice(stream) ? null : new SoundDevice(stream, mixer);
    }

    public static void UseFiles(string microphone, string loudspeakers)
    {
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "disk", SDL_HintPriority.SDL_HINT_OVERRIDE);
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DISK_INPUT_FILE, microphone, SDL_HintPriority.SDL_HINT_OVERRIDE);
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DISK_OUTPUT_FILE, loudspeakers, SDL_HintPriority.SDL_HINT_OVERRIDE);
    }

    public void Dispose()
    {
        _ended = true;
        _thread.Join();
        SDL_DestroyAudioStream(_stream);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    private void Feed()
    {
        Span<float> chunk = stackalloc float[Mixer.ChunkLength];
        while (!_ended)
        {
            while (SDL_GetAudioStreamQueued(_stream) < TargetQueuedBytes)
            {
                _mixer.Mix(chunk);
                fixed (float* samples = chunk)
                    SDL_PutAudioStreamData(_stream, (IntPtr)samples, chunk.Length * sizeof(float));
            }

            Thread.Sleep(PollMilliseconds);
        }
    }
}
