using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Tesmira.Desktop;

/// <summary>Journey steps that speak into a program's microphone and listen at its loudspeakers.</summary>
internal static class VoiceSteps
{
    private const int SpeechRate = 22_050;
    private const int MicrophoneRate = 44_100;
    private const int LoudspeakerRate = 48_000;
    private const int ComparedRate = 6000;
    private const int SecondsOfSpeech = 180;

    /// <summary>The correlation with other sentences stays below 0.5.</summary>
    private const float MinCorrelation = 0.8f;

    private static string FileOf(string device) => Path.Combine(HostApp.Current.Options.UserFolder, device + ".raw");

    /// <summary>While the microphone is open, it hears this sentence again and again. Must come before every other step of the user.</summary>
    [Step("speaks")]
    public static async Task Speaks(string sentence)
    {
        App.Audio.UseFiles(FileOf("microphone"), FileOf("loudspeakers"));
        var speech = Resample(await SpeakAsync(sentence), SpeechRate, MicrophoneRate);
        Directory.CreateDirectory(HostApp.Current.Options.UserFolder);
        using var file = File.Create(FileOf("microphone"));
        while (file.Length < SecondsOfSpeech * MicrophoneRate * sizeof(float))
            file.Write(MemoryMarshal.AsBytes(speech.AsSpan()));
    }

    /// <summary>Waits until the last quarter of a second from the loudspeakers is a piece of this sentence.</summary>
    [Step("hears")]
    public static async Task Hears(Journey journey, string sentence)
    {
        var speech = Resample(await SpeakAsync(sentence), SpeechRate, ComparedRate);
        await journey.UntilAsync(() =>
            Correlation(Resample(LastHeard(0.25f), LoudspeakerRate, ComparedRate), speech) is var best && best >= MinCorrelation
                ? true
                : throw new InvalidOperationException($"What is heard correlates by {best:F2}.")
        );
    }

    /// <summary>Waits until the loudspeakers have been silent for two seconds.</summary>
    [Step("hears-nothing")]
    public static Task HearsNothing(Journey journey) =>
        journey.UntilAsync(() => LastHeard(2).All(static sample => sample == 0) ? true : throw new InvalidOperationException("Something is heard."));

    /// <summary>How similar the piece is to the part of the whole that it fits best: 1 for the same, however loud.</summary>
    private static float Correlation(float[] piece, float[] whole)
    {
        var energy = Dot(piece, piece);
        var best = 0f;
        for (var start = 0; energy > 0.01f && start + piece.Length <= whole.Length; start++)
        {
            var part = whole.AsSpan(start, piece.Length);
            best = Math.Max(best, Dot(piece, part) / MathF.Sqrt(energy * (Dot(part, part) + 0.001f)));
        }
        return best;
    }

    private static float Dot(ReadOnlySpan<float> one, ReadOnlySpan<float> other)
    {
        var sum = Vector<float>.Zero;
        var others = MemoryMarshal.Cast<float, Vector<float>>(other);
        var next = 0;
        foreach (var samples in MemoryMarshal.Cast<float, Vector<float>>(one))
            sum += samples * others[next++];
        return Vector.Sum(sum);
    }

    /// <summary>The left channel.</summary>
    private static float[] LastHeard(float seconds)
    {
        const int FrameBytes = 2 * sizeof(float);
        var stereo = new float[(int)(seconds * LoudspeakerRate) * 2];
        var length = new FileInfo(FileOf("loudspeakers")) is { Exists: true } info ? info.Length / FrameBytes * FrameBytes : 0;
        if (length < stereo.Length * sizeof(float))
            throw new InvalidOperationException("The loudspeakers have not played so long.");
        using var file = File.OpenHandle(FileOf("loudspeakers"), share: FileShare.ReadWrite);
        RandomAccess.Read(file, MemoryMarshal.AsBytes(stereo.AsSpan()), length - stereo.Length * sizeof(float));
        return [.. stereo.Where(static (_, index) => index % 2 == 0)];
    }

    /// <summary>Each new sample is the mean of the old ones that it covers.</summary>
    private static float[] Resample(float[] samples, int from, int to)
    {
        var step = (double)from / to;
        var width = Math.Max(1, from / to);
        return [.. Enumerable.Range(0, (int)(samples.Length / step) - 1).Select(index => samples.Skip((int)(index * step)).Take(width).Average())];
    }

    private static async Task<float[]> SpeakAsync(string sentence)
    {
        const int HeaderBytes = 44; // of a WAV file
        using var speaker = Process.Start(new ProcessStartInfo("espeak-ng", ["--stdout", "-z", "--", sentence]) { RedirectStandardOutput = true })!;
        var wave = new MemoryStream();
        await speaker.StandardOutput.BaseStream.CopyToAsync(wave);
        return [.. MemoryMarshal.Cast<byte, short>(wave.ToArray().AsSpan(HeaderBytes)).ToArray().Select(static sample => sample / 32768f)];
    }
}
