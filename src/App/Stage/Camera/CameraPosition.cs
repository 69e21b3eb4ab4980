namespace Tesmira.Features;

/// <summary>Prepared views of an avatar.</summary>
public enum CameraPosition
{
    Near,
    Far,
    FarLookDown,
    ProfileAvatarHeadFocusFar,
    ProfileAvatarHeadFocusNear,
    SignUpNear,
    LiveDefault,
    NearLookDown,
    Middle,

    /// <summary>From the hair to the knees: face and outfit, with room below for buttons.</summary>
    Home,
}
