namespace Tesmira.Worlds;

public static class WorldSceneExtensions
{
    public static void SetActive(this List<SceneObject> objects, bool isActive)
    {
        foreach (var target in objects)
            if (target != null)
                target.Active = isActive;
    }

    public static void SetPlaying(this ParticleSystem? particles, bool isPlaying)
    {
        if (particles == null)
            return;
        if (isPlaying)
            particles.Play();
        else
            particles.Stop();
    }

    /// <summary>Null hides it.</summary>
    public static void Show(this TextureImage? image, Texture? texture)
    {
        if (image != null)
        {
            image.Texture = texture;
            image.Owner.Active = texture != null;
        }
    }

    /// <summary>Shader values for this renderer only. Its material, which others share, isn't changed.</summary>
    public static ShaderValues OwnValues(this Renderer renderer)
    {
        if (renderer.Overrides == null)
            renderer.Overrides = new();
        return renderer.Overrides;
    }

    /// <summary>Grows and shrinks again, which is how panels react to a player, and other objects to a new state.</summary>
    public static Tween Pulse(this SceneObject target)
    {
        target.KillTweens();
        target.LocalScale = Vector3.One;
        return target.ScaleTo(new Vector3(1.3f), 0.25f).Repeat(2, backAndForth: true).Then(() => target.LocalScale = Vector3.One);
    }

    /// <summary>The object at a path of child names, such as "Body/Hand"; the root itself for an empty path.</summary>
    public static SceneObject? FindPath(this SceneObject root, string path)
    {
        var found = root;
        foreach (var name in path.Split('/', StringSplitOptions.RemoveEmptyEntries))
            found = found == null ? null : found.Children.FirstOrDefault(child => child.Name == name);
        return found;
    }
}
