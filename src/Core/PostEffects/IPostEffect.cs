namespace Tesmira.Core;

/// <summary>An effect on what a camera has drawn, before its canvases are laid over it.</summary>
public interface IPostEffect
{
    void Start();

    /// <summary>Records this frame's commands, behind those of the effects that were updated before.</summary>
    void Update();

    /// <summary>Takes the effect off the camera until the next update.</summary>
    void End();

    /// <summary>Lower ones run first.</summary>
    int Priority { get; }

    Camera Camera { set; }
    bool Active { get; set; }
    string Name { get; }
}
