namespace Tesmira.Avatars;

public enum HandType
{
    LeftHand,
    RightHand,
}

/// <summary>The names stand in bend maps and in the names of the bones.</summary>
public enum FingerType
{
    Thumb,
    Index,
    Middle,
    Ring,
    Pinky,
}
