namespace Tesmira.Features;

/// <summary>What developers can choose for a movie.</summary>
public sealed class AdditionalMovieCaptureOption
{
    /// <summary>In pixels; without a width, that of the screen.</summary>
    public Vector2 CustomResolution { get; set; }

    /// <summary>Among <see cref="MovieWriter.Codecs"/>; -1 for the usual one.</summary>
    public int CodecIndex { get; set; } = -1;

    /// <summary>Makes the cameras' background colours transparent, permanently, and uses a codec with an alpha channel.</summary>
    public bool EnableTransparent { get; set; }

    internal MovieCodec Codec => MovieWriter.Codecs.ElementAtOrDefault(CodecIndex) ?? MovieWriter.Codecs[EnableTransparent ? 1 : 0];

    /// <summary>False, and nothing changes, when no codec has this name.</summary>
    public bool SetCodecIndexByName(string name)
    {
        var index = MovieWriter.Codecs.ToList().FindIndex(codec => codec.Name == name);
        if (index >= 0)
            CodecIndex = index;
        return index >= 0;
    }
}
