namespace Tesmira.Core;

/// <summary>Writes a key's text in the current language into the text component on the same object, whenever the object is enabled.</summary>
public sealed class LocalisedText : Component
{
    [Authored]
    private readonly string _key;

    protected override void OnEnable() => Owner.Require<TextGraphic>().Text = Localizer.GetString(_key);
}
