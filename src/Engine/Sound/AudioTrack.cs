namespace Engine;

/// <summary>How the mixer treats a sound.</summary>
internal enum AudioTrack
{
    Effects,

    /// <summary>Is turned down while somebody speaks.</summary>
    Music,

    /// <summary>Is not recorded.</summary>
    Speech,
}
