using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>Loads what users have set on the items that they made.</summary>
public sealed class CreatorItems(NetworkImageFileCacheService networkImageFileCacheService, IConfiguration configuration)
{
    /// <param name="owned">Receives the loaded textures, which the character that wears the item has to destroy.</param>
    internal async Task<CreatorVariants> LoadAsync(Part part, ICollection<Texture> owned, CancellationToken cancellationToken)
    {
        var textures = new Dictionary<string, Texture>();
        foreach (var param in part.VariantParams.Where(param => param.GetValueType() == AvatarCreatorVariantParam.ValueType.URL))
        {
            var url = param.GetImageUrl(part.ColorIndex, configuration);
            if (url == "")
                continue;
            var texture = await networkImageFileCacheService.GetTextureAsync(url, cancellationToken);
            textures[param.Type] = texture;
            owned.Add(texture);
        }
        return new CreatorVariants(part, textures);
    }

    /// <summary>Whether the textures of the item can be loaded now.</summary>
    internal async Task<bool> CanLoadTexturesAsync(Part part, CancellationToken cancellationToken)
    {
        var textures = new List<Texture>();
        try
        {
            return (await LoadAsync(part, textures, cancellationToken)).IsComplete;
        }
        finally
        {
            textures.ForEach(static texture => texture.Destroy());
        }
    }
}
