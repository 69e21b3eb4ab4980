using System.Security.Cryptography;
using System.Text.Json;

namespace Tesmira.LocalServers;

/// <summary>The secret parts of the hashes of uploaded avatar images, one for each kind of image. The host passes them on to the view.</summary>
public sealed record AvatarImageHashKeys(string AvatarStamp, string ReactionStamp, string MiniAvatar);

/// <summary>The setting "servers/hash-keys.json". Where it is missing or unreadable, new keys are generated and written there.</summary>
internal sealed class HashKeys(ServerOptions options)
{
    private const int KeyLength = 26;

    public AvatarImageHashKeys Keys { get; } = Load(Path.Combine(options.DataFolder, "servers", "hash-keys.json"));

    private static AvatarImageHashKeys Load(string file)
    {
        try
        {
            if (JsonSerializer.Deserialize<AvatarImageHashKeys>(File.ReadAllText(file), Calls.Format) is { } storedKeys)
                return storedKeys;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or JsonException)
        {
            // Keys matter only within one upload, so new ones lose nothing.
        }
        var keys = new AvatarImageHashKeys(MakeKey(), MakeKey(), MakeKey());
        try
        {
            File.WriteAllText(file, JsonSerializer.Serialize(keys, Calls.Format));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Keys that cannot be stored hold for this run only.
        }
        return keys;

        static string MakeKey() => RandomNumberGenerator.GetString("abcdefghijklmnopqrstuvwxyz0123456789", KeyLength);
    }
}
