namespace Tesmira.Features;

/// <summary>The menus of a live's settings; they can be combined as flags.</summary>
[Flags]
public enum LiveSettingsCategory : uint
{
    Invalid = 0,
    Collab = 1,
    LiveTopic = 2,
    PublicScope = 4,
    PcStreaming = 8,
    Tweet = 16,
    Streamer = 32,
    StreamingSettings = 64,
    CommentSize = 128,
    WorldSettings = 256,
    StreamingLocation = 512,
    GraphicSettings = 1024,
    GraphicQualitySettings = 2048,
    TargetFrameRateSettings = 4096,
    AllFlag = uint.MaxValue,
}
