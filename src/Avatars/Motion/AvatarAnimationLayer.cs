namespace Tesmira.Avatars;

/// <summary>The layers of an avatar's controller, which carry these names.</summary>
public enum AvatarAnimationLayer
{
    Base,
    LeftArm,
    RightArm,
    LowerBody,
    UpperBody,
    FullBody,
    WrappedBase,
    LeftAndRightArm,
}

/// <summary>What a layer plays. A higher state is more important than a lower one.</summary>
public enum AvatarAnimationState
{
    IdleOrStandby,
    Gesture,
    GiftOrBase,
}
