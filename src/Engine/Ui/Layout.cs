namespace Engine;

/// <summary>The Layout stage: only what was marked is laid out, and an interface at rest costs nothing.</summary>
internal sealed class Layout
{
    private readonly List<SceneObject> _noted = [];
    private readonly List<SceneObject> _marked = [];

    /// <summary>The rectangle changed or may have.</summary>
    public void Note(SceneObject element) => _noted.Add(element);

    /// <summary>The content of the element changed, so that the groups around it may place it anew.</summary>
    public void Mark(SceneObject element) => _marked.Add(element);
}
