namespace Tesmira.Core;

/// <summary>Sets the text on the same object to that of a key, in the current language, whenever the object is enabled.</summary>
public sealed class LocalisedText : Component
{
    [Authored]
    private readonly string _key;

    protected override void OnEnable() => Owner.Require<TextGraphic>().Text = Localizer.GetString(_key);
}
