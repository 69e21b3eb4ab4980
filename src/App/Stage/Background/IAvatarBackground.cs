namespace Tesmira.Features;

/// <summary>Shows the background and the floor of a look.</summary>
public interface IAvatarBackground
{
    Task ReloadAsync(AvatarType avatarType, IEnumerable<Part> parts, CancellationToken cancellationToken);
}
