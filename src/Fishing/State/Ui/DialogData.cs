using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>The value is the number of buttons.</summary>
public enum DialogButtonPattern
{
    NoButton,
    OneButton,
    TwoButton,
}

public enum DialogSize
{
    Small,
    Middle,
    Large,
}

/// <summary>The usual priorities. Any number will do; the larger shows first.</summary>
public static class DialogShowPriority
{
    public const int Low = 0;
    public const int Middle = 1;
    public const int High = 2;
    public const int Max = 3;
    public const int Force = 4;
}

public sealed record DialogBodyData(
    [property: JsonPropertyName("titleText")] string TitleText,
    [property: JsonPropertyName("bodyText")] string BodyText,
    [property: JsonPropertyName("dialogButtonPattern")] DialogButtonPattern DialogButtonPattern,
    [property: JsonPropertyName("dialogSize")] DialogSize DialogSize
);

/// <summary>One request for the <see cref="CommonDialog"/>.</summary>
/// <param name="callbacks">One for each button; the first button is the highlighted one.</param>
/// <param name="isForceShow">Pushes aside a dialog of the same or a lower priority, which comes back afterwards.</param>
/// <param name="closeCallback">For the close button and a tap outside.</param>
public sealed class DialogData(
    string title,
    string bodyText,
    bool isOutSideCloseEnabled = false,
    int priority = DialogShowPriority.Low,
    DialogSize dialogSize = DialogSize.Middle,
    DialogButtonPattern buttonPattern = DialogButtonPattern.OneButton,
    IEnumerable<Action?>? callbacks = null,
    bool isForceShow = false,
    Action? closeCallback = null
)
{
    public DialogBodyData DialogBodyData { get; } = new(title, bodyText, buttonPattern, dialogSize);
    public bool IsOutSideCloseEnabled => isOutSideCloseEnabled;
    public IReadOnlyList<Action?> Callbacks { get; } = [.. callbacks ?? []];
    public Action? CloseCallback => closeCallback;
    public int Priority => priority;
    public bool IsForceShow => isForceShow;

    /// <summary>The text keys of the buttons.</summary>
    public string OkLabel { get; init; } = "common_label_ok";
    public string CancelLabel { get; init; } = "common_label_cancel";

    public static List<Action?>? CreateButtonCallbacks(Action? okAction, Action? cancelAction) =>
        okAction is null && cancelAction is null ? null : [.. new[] { okAction, cancelAction }.OfType<Action>()];

    public static DialogData CreateErrorDialogData(string errorText, Action? okAction) =>
        new(GameLocalizer.GetString("common_label_error"), errorText, priority: DialogShowPriority.Max, callbacks: [okAction], isForceShow: true);
}
