namespace Tesmira.Core;

/// <summary>Gives the text beside it the words of a key, in the language that holds when it is shown.</summary>
public sealed class LocalisedText : Component
{
    [Authored]
    private readonly string _key;

    protected override void OnEnable() => Owner.Require<TextGraphic>().Text = Localizer.GetString(_key);
}
