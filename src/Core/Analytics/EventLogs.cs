namespace Tesmira.Core;

/// <summary>Values that several events carry, by the names under which features write them.</summary>
public static class EventEnvironmentValues
{
    public static readonly MetricsValueDefinition<string> GraphicQuality = new("graphic_quality");
    public static readonly MetricsValueDefinition<int> TargetFrameRate = new("target_frame_rate");

    public static readonly MetricsValueDefinition<int> MediaId = new("media_id");
    public static readonly MetricsValueDefinition<bool> IsHost = new("is_host");
    public static readonly MetricsValueDefinition<int> ViewerCount = new("viewer_count");
}

/// <summary>All events that are declared. A feature adds its own here.</summary>
public static class EventLogs
{
    public static readonly EventLogDefinition SelectGraphicQuality = SelectContent("graphic_settings")
        .Must("graphic_quality", EventEnvironmentValues.GraphicQuality.NotNullOrEmpty())
        .Build();

    public static readonly EventLogDefinition SelectTargetFrameRate = SelectContent("graphic_settings")
        .Must("target_fps", EventEnvironmentValues.TargetFrameRate.NotZero())
        .Build();

    /// <summary>The user chose something.</summary>
    private static EventLogDefinitionBuilder SelectContent(string eventItemName) => new("select_content", "content_type", eventItemName);
}
