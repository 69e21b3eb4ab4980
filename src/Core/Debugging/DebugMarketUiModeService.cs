/*
 * Hides certain controls of the live and closet screens if a stored preference is on at the moment
 * their setup method is called.
 */
namespace Tesmira.Core;

/// <summary>A developer's switch that hides a few controls, for screenshots of the app.</summary>
public sealed class DebugMarketUiModeService(Preference preference)
{
    public bool IsMarketUiMode() => preference.GetBool(PreferenceKey.DebugMarketUiMode);

    public void SetupLiveControlUi(SceneObject uiRoot) => Hide(uiRoot.FindDeep("StreamerEventGroup", includeInactive: true));

    public void SetupClosetUi(SceneObject uiRoot, Button resetButtonInCloset)
    {
        Hide(uiRoot.FindDeep("HeaderBackground", includeInactive: true));
        Hide(resetButtonInCloset.Owner);
    }

    /// <summary>
    /// Skips an element that wasn't found, and only ever hides: switching the mode off doesn't
    /// bring anything back.
    /// </summary>
    private void Hide(SceneObject? element)
    {
        if (element != null && IsMarketUiMode())
            element.Active = false;
    }
}
