/*
 * Holds the controls of the boat selection and fills the card for one boat at a time. The
 * presenter subscribes to the buttons and calls UpdateFrame for each boat that comes into view.
 * UpdateFrame shows either the obtained or the locked group, writes the texts of that group, and
 * loads the picture without making the caller wait.
 */
namespace Tesmira.Fishing;

public sealed class BoatSkinSelectUIView : ModalManageViewBase
{
    [Authored]
    public GameButton NextBoat { get; private set; }

    [Authored]
    public GameButton PrevBoat { get; private set; }

    [Authored]
    public BoatSkinSelectFrame Frame { get; private set; }

    protected override Task OnInitialize(bool isPlayer)
    {
        // Both arrow buttons need a child named Icon, since the results of Find are used as if
        // never null.
        CursorBehavior.Tween(PrevBoat.Owner.Find("Icon")!, NextBoat.Owner.Find("Icon")!, range: 4, duration: 0.9f);
        return Task.CompletedTask;
    }
}

/// <summary>A boat's card: the date on which the owner got it, or its silhouette and how to unlock it.</summary>
public sealed class BoatSkinSelectFrame : Component
{
    [Inject]
    private readonly VodoResourceManager _resourceManager;

    [Authored]
    private readonly TextGraphic _boatName;

    [Authored]
    private readonly SceneObject _obtained;

    [Authored]
    private readonly Image _openBoatImage;

    [Authored]
    private readonly TextGraphic _flavorText;

    [Authored]
    private readonly TextGraphic _dateText;

    [Authored]
    private readonly SceneObject _locked;

    [Authored]
    private readonly Image _offBoatImage;

    [Authored]
    private readonly TextGraphic _conditionText;

    [Authored]
    private readonly TextGraphic _progressText;

    [Authored]
    private readonly Image _progressBar;

    [Authored]
    public GameButton DecideBoat { get; private set; }

    /// <param name="isFreeReward">Whether a locked boat can be had without the season pass.</param>
    public void UpdateFrame(BoatSkin skin, int currentUserLevel, bool isEquip, bool isFreeReward)
    {
        // A timestamp of 0 stands for a boat that the owner doesn't have yet.
        var isOpen = skin.ObtainedDateTimestamp != 0;
        _obtained.Active = isOpen;
        _locked.Active = !isOpen;
        GameLocalizer.SetText(_boatName, skin.ShipNameLangKey);
        if (isOpen)
        {
            // The boat that is already equipped can't be decided on again, and the label says why.
            DecideBoat.SetEnabled(!isEquip);
            DecideBoat.Label.Localize(isEquip ? "common_label_selected" : "common_label_ship_choose");
            GameLocalizer.SetText(_flavorText, skin.ShipDescriptionLangKey);
            // The space at the start of the format separates the date from the label before it.
            var date = DateTimeUtility.GetJSTString(skin.ObtainedDateTimestamp, " yyyy/MM/dd");
            _dateText.Text = $"{GameLocalizer.GetString("common_ui_get_detetime")}{date} (JST)";
        }
        else
        {
            // Both texts take the required level; the second is for a boat that needs the season
            // pass.
            _conditionText.LocalizeFormatted(
                isFreeReward ? "ship_unlock_conditions_text_1" : "ship_unlock_conditions_text_2",
                skin.RequiredUserLevel
            );
            _progressText.Text = $"{currentUserLevel}/{skin.RequiredUserLevel}";
            // Level 12 of 30 fills 0.4, and level 45 is capped at 1. The cast avoids integer
            // division, and the inner Max avoids dividing by a required level of 0.
            _progressBar.FillAmount = Math.Min((float)currentUserLevel / Math.Max(skin.RequiredUserLevel, 1), 1);
        }
        (isOpen ? _openBoatImage : _offBoatImage).ShowWhenLoaded(ct => _resourceManager.GetBoatSelectSprite(skin.ShipSkinId, ct)).Forget();
    }
}
