/*
 * Parses a text command into a type and, for a request for an avatar, the id of the profile. Fixed
 * words are tried before an id, wherever they stand in the text.
 */
namespace Tesmira.Features;

/// <summary>A command that asks for somebody's avatar, or limits how many are shown.</summary>
public sealed record ProfileEvent(ProfileEvent.EventType Type, string ProfileId = "")
{
    private const string Prefix = "profile/";

    /// <summary>
    /// Profile is left out because it is recognised by its end mark, not by a word.
    /// </summary>
    private static readonly EventType[] Words =
    [
        EventType.Reset,
        EventType.MaxNoLimit,
        EventType.MaxLimitOne,
        EventType.MaxLimitTwo,
        EventType.MaxLimitThree,
        EventType.MaxLimitFour,
    ];

    public enum EventType
    {
        MaxNoLimit,
        MaxLimitOne,
        MaxLimitTwo,
        MaxLimitThree,
        MaxLimitFour,
        Profile,
        Reset,
    }

    /// <summary>Reads "profile/reset", "profile/maxlimittwo" or "profile/ID&amp;d"; null for anything else.</summary>
    public static ProfileEvent? Evaluate(string inputs)
    {
        foreach (var word in Words)
            if (inputs.Contains(Prefix + word.ToString().ToLowerInvariant()))
                return new ProfileEvent(word);
        // A missing prefix gives -1 + 8 = 7, which fails the check below. "profile/abc&d" gives
        // start 8 and end 11, so the id is "abc"; an empty id gives null.
        var start = inputs.LastIndexOf(Prefix, StringComparison.Ordinal) + Prefix.Length;
        var end = inputs.LastIndexOf("&d", StringComparison.Ordinal);
        return start >= Prefix.Length && end > start ? new ProfileEvent(EventType.Profile, inputs[start..end]) : null;
    }

    public override string ToString() => $"{{Type={Type}, ProfileId={ProfileId}}}";
}
