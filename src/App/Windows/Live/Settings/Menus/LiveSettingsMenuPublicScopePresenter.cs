/*
 * Binds one toggle to the age restriction in the model, and has the host open a page about it when
 * the link is pressed.
 */
namespace Tesmira.Features;

/// <summary>Whether people under 18 may watch.</summary>
public sealed class LiveSettingsMenuPublicScopePresenter : LiveSettingsMenu<LiveSettingsPublicScope>, ILivePrepareSettingsMenu
{
    [Authored]
    private readonly Toggle _ageToggle;

    [Authored]
    private readonly Button _ageLinkButton;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    public override LiveSettingsCategory Category => LiveSettingsCategory.PublicScope;
    public override string TitleId => Label.LivePrepareCategoryPublicScope;
    /// <summary>
    /// True means that people under 18 are kept out, so "enabled" stands for the restriction and
    /// not for a wider audience.
    /// </summary>
    public bool IsEnabled => Model.IsAgeRestricted;

    public override void Init()
    {
        base.Init();
        Bind(_ageToggle, IsEnabled, isOn => Model.IsAgeRestricted = isOn);
        On(_ageLinkButton, () => _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeWebViewOpenEvent(WebPageUrl.LivePrepareAgeRestricted)));
    }
}
