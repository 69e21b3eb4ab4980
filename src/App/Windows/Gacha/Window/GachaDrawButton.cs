namespace Tesmira.Features;

/// <summary>The button of a lucky draw: its price, the regular price while there is a discount, and a balloon that announces it.</summary>
public sealed class GachaDrawButton : Component
{
    /// <summary>If a balloon's line would be wider than this, its letters shrink.</summary>
    private const int LineWidth = 180;

    [Authored]
    private readonly TextGraphic _drawText;

    [Authored]
    private readonly SceneObject _price;

    [Authored]
    private readonly SceneObject _currency;

    [Authored]
    private readonly TextGraphic _consumeAmount;

    [Authored]
    private readonly TextGraphic _discountBeforeAmount;

    [Authored]
    private readonly SceneObject _discountArrow;

    [Authored]
    private readonly Image _discountBalloon;

    [Authored]
    private readonly Image _balloonArrow;

    [Authored]
    private readonly TextGraphic _balloonMainText;

    [Authored]
    private readonly TextGraphic _balloonSubText;

    [Authored]
    private readonly SceneObject? _bonusLabel;

    public Button Button => Owner.Require<Button>();
    public Observable<Unit> OnClick => Button.Clicked;

    public bool AllowsClick
    {
        set => Button.Interactable = value;
    }

    /// <summary>Whether there is a coin before the price. A price in tickets says so in words.</summary>
    public bool ShowsCoin
    {
        set => _currency.Active = value;
    }

    public bool ShowsBonusLabel
    {
        set
        {
            if (_bonusLabel != null)
                _bonusLabel.Active = value;
        }
    }

    public void SetDrawText(string text) => _drawText.Text = text;

    /// <summary>Sets the price. An empty one leaves only the label on the button.</summary>
    public void SetRegularAmount(string amount) => SetDiscountAmount(amount, "");

    public void SetDiscountAmount(string discountAmountString, string regularAmountString)
    {
        _price.Active = discountAmountString != "";
        _consumeAmount.Text = discountAmountString;
        _discountBeforeAmount.Text = regularAmountString;
        _discountArrow.Active = regularAmountString != "";
        _discountBeforeAmount.Owner.Active = regularAmountString != "";
    }

    public void ShowBalloon(string mainMessage, string subMessage, Color balloonColor)
    {
        _discountBalloon.Owner.Active = true;
        _discountBalloon.Color = balloonColor;
        _balloonArrow.Color = balloonColor;
        SetLine(_balloonMainText, mainMessage, 10);
        SetLine(_balloonSubText, subMessage, 9);
        _discountBalloon.Owner.Rect.SizeDelta = _discountBalloon.Owner.Rect.SizeDelta with { Y = GetDiscountBalloonImageHeight() };
    }

    /// <summary>Hides its lines too, because <see cref="GetDiscountBalloonImageHeight"/> depends on them.</summary>
    public void HideBalloon()
    {
        _balloonSubText.Owner.Active = false;
        _balloonMainText.Owner.Active = false;
        _discountBalloon.Owner.Active = false;
    }

    public int GetDiscountBalloonImageHeight() =>
        (_balloonMainText.Owner.Active, _balloonSubText.Owner.Active) switch
        {
            (true, true) => 30,
            (true, false) => 16,
            (false, true) => 15,
            _ => 0,
        };

    private static void SetLine(TextGraphic line, string text, int size)
    {
        line.Owner.Active = text != "";
        line.Text = text;
        line.Size = Math.Min(size, LineWidth / Math.Max(text.Length, 1));
    }
}
