/*
 * Turns the server's texts into typed, read-only values, all in the constructor. Its local
 * functions look up a key and parse the text, and a failed parse leads to the default. The result
 * is a snapshot: the hand tracking period is compared with utcNow once, so the flag changes only
 * with a new object.
 */
using System.Globalization;

namespace Tesmira.Core;

/// <summary>Feature flags and settings from the server. Missing or unreadable values keep their defaults.</summary>
public sealed class RemoteConfig
{
    public RemoteConfig(IReadOnlyDictionary<string, string> texts, DateTime utcNow)
    {
        AvailableYouTubeButton = Flag("feature_youtube_button", true);
        CheckGachaUndeterminedItemInCloset = Flag("feature_check_gacha_undetermined_item_in_closet", true);
        ShowColorExchangeableGachaNotice = Flag("feature_show_color_exchangeable_gacha_notice", true);
        AvailableWorldWebView = Flag("feature_world_web_view", true);
        AvailableNewCollabAngleForView = Flag("available_new_collab_angle_for_view", true);
        AvailablePerformanceMonitoringLog = Flag("available_performance_monitoring_log", false);
        // Takes whole numbers only: "1.5" or a number too large for int gives 2000, while "0" is
        // kept.
        AvatarReleaseDelayMilliseconds = int.TryParse(Text("feature_avatar_release_delay_milliseconds"), CultureInfo.InvariantCulture, out var delay)
            ? delay
            : 2000;
        // Needs both dates, and both limits are inclusive. An end without a time means midnight at
        // the start of that day.
        HandTrackingFeatureFlag =
            Date("feature_flag_handtracking_startdate") is { } start
            && Date("feature_flag_handtracking_enddate") is { } end
            && start <= utcNow
            && utcNow <= end;

        string? Text(string key) => texts.GetValueOrDefault(key);
        // Accepts "true" and "false" in any case. "1" and "0" don't parse and give the fallback.
        bool Flag(string key, bool fallback) => bool.TryParse(Text(key), out var flag) ? flag : fallback;
        // A text with an offset is converted to UTC; one without is taken unchanged, so it has to
        // be in UTC already.
        DateTime? Date(string key) =>
            DateTime.TryParse(Text(key), CultureInfo.InvariantCulture, DateTimeStyles.AdjustToUniversal, out var date) ? date : null;
    }

    public bool AvailableYouTubeButton { get; }
    public bool CheckGachaUndeterminedItemInCloset { get; }
    public bool ShowColorExchangeableGachaNotice { get; }
    public float AvatarReleaseDelayMilliseconds { get; }
    public bool HandTrackingFeatureFlag { get; }
    public bool AvailableWorldWebView { get; }
    public bool AvailableNewCollabAngleForView { get; }
    public bool AvailablePerformanceMonitoringLog { get; }

    /// <summary>
    /// Finds the properties by reflection, so a new public one appears without a change here.
    /// </summary>
    public override string ToString() =>
        string.Concat(
            GetType()
                .GetProperties()
                .Where(property => property.Name != nameof(HandTrackingFeatureFlag))
                .Select(property => $"{property.Name}:{property.GetValue(this)}\n")
        );
}
