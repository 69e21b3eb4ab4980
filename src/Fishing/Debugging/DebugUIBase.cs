namespace Tesmira.Fishing;

/// <summary>Keeps the last few messages for a developer, and logs them.</summary>
public class DebugUIBase : Component
{
    [Authored]
    private readonly int _messageLength = 3;

    private readonly Queue<string> _messages = [];

    public static DebugUIBase Instance => App.Scene.Get<DebugUIBase>() ?? new SceneObject(nameof(DebugUIBase)).Add<DebugUIBase>();

    /// <summary>Oldest first.</summary>
    public IReadOnlyCollection<string> Messages => _messages;

    public void QueueMessage(string message)
    {
        var line = $"[{GameClock.Now:HH:mm:ss}]{message}";
        App.Log.Warning(line);
        _messages.Enqueue(line);
        if (_messages.Count > _messageLength)
            _messages.Dequeue();
    }
}

/// <summary>Makes buttons of some images, to try how they feel.</summary>
public sealed class DebugButtonAnimation : DebugUIBase
{
    [Authored]
    private readonly List<Image> _targetImageList = [];

    protected override void OnStart() =>
        _targetImageList.ForEach(image => image.AsButton().Subscribe(_ => QueueMessage("$Click : " + image.Name)).AddTo(this));
}
