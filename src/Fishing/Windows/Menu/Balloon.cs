namespace Tesmira.Fishing;

/// <summary>A speech bubble that pops up once its screen has come in.</summary>
public sealed class Balloon : Component
{
    [Authored]
    private readonly TextGraphic _balloonText;

    public async Task PopUpWhen(Func<bool> hasArrived, string text)
    {
        _balloonText.Text = text;
        Owner.LocalScale = Vector3.Zero;
        await App.Frame.Until(hasArrived, Lifetime);
        Owner.LocalScale = new Vector3(0.8f);
        new Sequence().Append(Owner.ScaleTo(new Vector3(1.05f), 0.3f)).Append(Owner.ScaleTo(Vector3.One, 0.1f)).BoundTo(this);
    }
}
