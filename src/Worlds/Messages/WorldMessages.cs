namespace Tesmira.Worlds;

public enum WorldMessageSendType
{
    Owner = 1,

    /// <summary>Every device, the sender's too.</summary>
    All = 2,
}

/// <summary>Games number their own messages from 101 on.</summary>
public static class WorldMessageType
{
    public const int JoinWorldMatchRequest = 1;
    public const int Ping = 2;
    public const int WorldSyncComponentDataList = 3;
    public const int WorldSyncMonoBehaviourRawEvent = 4;

    /// <summary>A visitor's last message, so that nobody stands there until their silence is noticed.</summary>
    public const int Leave = 5;
}

/// <param name="SenderId">A member id; the relay has checked that it is the sender's.</param>
public readonly record struct WorldMessageEventArgs(int SenderId, byte[] Message);
