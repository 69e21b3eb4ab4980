namespace Tesmira.Fishing;

/// <summary>An orb counter for trying out screens with sample responses.</summary>
public static class MatchFishMockParam
{
    private const int OrbsToCollect = 5;

    public static int CurrentOrb { get; set; }

    /// <summary>Reading it resets the count once it is true.</summary>
    public static bool OrbCollected
    {
        get
        {
            var isCollected = CurrentOrb >= OrbsToCollect;
            if (isCollected)
                CurrentOrb = 0;
            return isCollected;
        }
    }
}
