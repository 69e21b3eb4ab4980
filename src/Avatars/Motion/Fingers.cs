namespace Tesmira.Avatars;

public enum HandType
{
    LeftHand,
    RightHand,
}

/// <summary>The names are keys of the values that tell how far fingers are bent, and parts of the bones' names.</summary>
public enum FingerType
{
    Thumb,
    Index,
    Middle,
    Ring,
    Pinky,
}
