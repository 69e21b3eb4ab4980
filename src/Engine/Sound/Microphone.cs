using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>The system's default microphone, even if the user changes it meanwhile. It listens from opening to disposal.</summary>
public sealed unsafe class Microphone : IDisposable
{
    public const int SampleRate = 16_000;
    private readonly SDL_AudioStream* _stream;

    private Microphone(SDL_AudioStream* stream) => _stream = stream;

    /// <summary>Returns null and the reason when there is none that may be used.</summary>
    public static Microphone? Open(out string? reason)
    {
        if (!App.Audio.UsesDevices)
        {
            reason = "A program without a window does not listen.";
            return null;
        }
        var format = new SDL_AudioSpec
        {
            format = SDL_AUDIO_F32,
            channels = 1,
            freq = SampleRate,
        };
        var stream = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO)
            ? SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, &format, null, IntPtr.Zero)
            : null;
        if (stream != null && SDL_ResumeAudioStreamDevice(stream))
        {
            reason = null;
            return new Microphone(stream);
        }
        reason = SDL_GetError();
        Close(stream);
        return null;
    }

    /// <summary>Reads what was recorded since the last call, as far as it fits, and returns the number of samples, -1 to 1 each.</summary>
    public int Read(Span<float> samples)
    {
        fixed (float* first = samples)
            return Math.Max(0, SDL_GetAudioStreamData(_stream, (IntPtr)first, samples.Length * sizeof(float)) / sizeof(float));
    }

    public void Dispose() => Close(_stream);

    private static void Close(SDL_AudioStream* stream)
    {
        SDL_DestroyAudioStream(stream);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }
}
