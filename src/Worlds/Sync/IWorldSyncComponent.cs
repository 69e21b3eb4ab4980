namespace Tesmira.Worlds;

/// <summary>A piece of one member's state. Every device has a copy: the one on the sender's device sends its data, all others apply it.</summary>
public interface IWorldSyncComponent : IDisposable
{
    int MemberId { get; }

    /// <summary>Unique among the components of that member.</summary>
    string Tag { get; }

    /// <summary>The only member whose data is accepted.</summary>
    int SenderMemberId => MemberId;

    bool IsSender { get; set; }

    /// <summary>Whether the sender's state differs from what was sent last.</summary>
    bool IsDirty { get; }

    /// <summary>Whether the sender keeps its state to itself for now.</summary>
    bool IsHeldBack => false;

    byte[] GetData();

    /// <summary>Throws for data that it cannot use, before it changes anything.</summary>
    void SetData(byte[] data);

    /// <summary>Called every frame, on every device.</summary>
    void Update() { }

    void ClearIsDirty();
}
