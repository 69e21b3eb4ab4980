namespace Tesmira.Features;

/// <summary>What developers can choose for a movie.</summary>
public sealed class AdditionalMovieCaptureOption
{
    /// <summary>In pixels. If the width is 0, the resolution is taken from the screen.</summary>
    public Vector2 CustomResolution { get; set; }

    /// <summary>Index in <see cref="MovieWriter.Codecs"/>; -1 for the default codec.</summary>
    public int CodecIndex { get; set; } = -1;

    /// <summary>Makes the cameras' background colours transparent, permanently, and uses a codec with an alpha channel.</summary>
    public bool EnableTransparent { get; set; }

    internal MovieCodec Codec => MovieWriter.Codecs.ElementAtOrDefault(CodecIndex) ?? MovieWriter.Codecs[EnableTransparent ? 1 : 0];

    /// <summary>Returns false and changes nothing if no codec has this name.</summary>
    public bool SetCodecIndexByName(string name)
    {
        var index = MovieWriter.Codecs.ToList().FindIndex(codec => codec.Name == name);
        if (index >= 0)
            CodecIndex = index;
        return index >= 0;
    }
}
