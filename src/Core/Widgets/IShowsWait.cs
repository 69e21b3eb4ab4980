namespace Tesmira.Core;

/// <summary>A component that shows that something is loading.</summary>
public interface IShowsWait
{
    SceneObject Owner { get; }

    /// <summary>Whether it fills the window. Then <see cref="LoadingCover"/> adds no bubble, unless it takes touches.</summary>
    bool FillsWindow => false;
}
