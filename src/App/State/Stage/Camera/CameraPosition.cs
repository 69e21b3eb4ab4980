namespace Tesmira.Features;

/// <summary>Preset camera views of an avatar.</summary>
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
}
