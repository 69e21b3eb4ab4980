namespace Tesmira.Avatars;

public enum HandType
{
    LeftHand,
    RightHand,
}

/// <summary>The names are part of the bones' names, and the keys of the values that say how far fingers are bent.</summary>
public enum FingerType
{
    Thumb,
    Index,
    Middle,
    Ring,
    Pinky,
}
