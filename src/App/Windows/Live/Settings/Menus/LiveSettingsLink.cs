namespace Tesmira.Features;

/// <summary>A row that leads to another menu, and says what is chosen there.</summary>
public sealed class LiveSettingsLink : Component
{
    [Authored]
    private readonly TextGraphic _value;

    [Authored]
    public LiveSettingsCategory To { get; private set; }

    public Observable<LiveSettingsCategory> Clicked => Owner.Require<Button>().Clicked.Select(_ => To);

    public void SetContentLabel(string text) => _value.Text = text;
}
