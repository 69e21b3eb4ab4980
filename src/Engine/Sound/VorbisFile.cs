/*
 * Decodes a whole OGG stream into one clip and leaves the stream open.
 */
using NVorbis;

namespace Engine;

/// <summary>Reads OGG files.</summary>
internal static class VorbisFile
{
    public static AudioClip Read(Stream file)
    {
        using var reader = new VorbisReader(file, closeOnDispose: false);
        var samples = new float[reader.TotalSamples * reader.Channels];
        var filled = 0;
        // A call may deliver fewer samples than asked for; zero ends the loop, and only the filled
        // part goes into the clip.
        while (filled < samples.Length && reader.ReadSamples(samples, filled, samples.Length - filled) is > 0 and var count)
            filled += count;
        return new AudioClip(samples.AsMemory(0, filled), reader.Channels, reader.SampleRate);
    }
}
