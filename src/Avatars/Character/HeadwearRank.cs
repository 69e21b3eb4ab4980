namespace Tesmira.Avatars;

/// <summary>Of all that is worn on a head one sees the highest rank, and of that what was put on last.</summary>
public enum HeadwearRank
{
    /// <summary>Belongs to something that is worn elsewhere, such as wings.</summary>
    Halo,
    Gift,

    /// <summary>Of a game, such as the winner's crown. Gifts may be put on again during the game, for instance when its people change.</summary>
    Prop,
}
