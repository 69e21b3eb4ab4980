namespace Tesmira.Fishing;

/// <summary>Lets the camera drive a player's face in the harbour, but not while they fish and never in low-load mode.</summary>
public sealed class FaceTrackingManager(
    MultiGameAvatarService avatarService,
    PlayerManager playerManager,
    PlayerAvatars playerAvatars,
    VodoUserConfig config
)
{
    /// <summary>The face is reset several times, because tracking that is under way may overwrite a reset.</summary>
    private const int ResetCount = 3;

    private ScreenType _screenType;
    private int _resetsLeft;

    private bool IsLowLoad => config.LowLoadMode == LowLoadMode.LowLoadOn;

    public void EnableFaceTracking()
    {
        if (!playerManager.IsAudience && !IsLowLoad)
        {
            avatarService.ShouldDisableTracker.Value = false;
            _resetsLeft = 0;
        }
    }

    private void DisableFaceTracking()
    {
        if (!playerManager.IsAudience && !avatarService.ShouldDisableTracker.Value)
        {
            avatarService.ShouldDisableTracker.Value = true;
            _resetsLeft = ResetCount;
        }
    }

    public void ChangeFaceTrackingSetting()
    {
        if (IsLowLoad || _screenType == ScreenType.Location)
            DisableFaceTracking();
        else
            EnableFaceTracking();
    }

    public void EnableFaceTrackingForScene(ScreenType screenType)
    {
        _screenType = screenType;
        if (screenType != ScreenType.Battle)
            ChangeFaceTrackingSetting();
    }

    public void Update()
    {
        if (_resetsLeft > 0 && playerAvatars.ResetSelfFacial())
            _resetsLeft--;
    }
}
