namespace Tesmira.Features;

/// <summary>Lets services reach the stage's gift manager.</summary>
public sealed class GiftManagerService
{
    public GiftManager? GiftManager { get; set; }

    public void Register(GiftManager giftManager) => GiftManager = giftManager;
}
