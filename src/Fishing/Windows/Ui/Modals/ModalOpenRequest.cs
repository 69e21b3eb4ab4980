using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

public enum ModalHeadersButtonType
{
    None,
    TitleOnly,
    Back,
    Close,
}

public enum ModalOpenType
{
    OpenNextView,

    /// <summary>Opened again by going back.</summary>
    OpenPrevView,

    /// <summary>Opened outside the stack.</summary>
    NonManaged,
}

/// <summary>Asks the modal stack for the screen "Prefabs/Views/NAME".</summary>
/// <param name="IsShared">Whether the viewers open the screen too. Only a push uses it.</param>
public sealed record ModalOpenRequest(
    string ViewName,
    object? BindData = null,
    string? OpenSoundKey = null,
    ModalHeadersButtonType ButtonType = ModalHeadersButtonType.Close,
    [property: JsonPropertyName("isShared")] bool IsShared = false
)
{
    /// <summary>The sound of its opening; empty for none.</summary>
    public string OpenSoundKey { get; } = OpenSoundKey ?? "";
}

/// <summary>What a screen is opened with. On a viewer's device the data is JSON: read it with <see cref="Synchronized.As"/>.</summary>
public readonly record struct ModalBindData(ModalOpenType OpenType, object? BindData);
