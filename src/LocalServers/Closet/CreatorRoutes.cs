/*
 * Serves the item creator: listing bases, creating and updating items, and uploading their icons.
 * Create and Update pass Describe to CreatorItems, which runs it on the item before saving, so a
 * refusal there leaves the stored item as it was. Icons take two calls: StartUpload hands out one
 * signed address for each path, and EndUpload sets the thumbnail once all those files have come.
 * Both get the paths from IconsOf, so a client must send the same count each time.
 */
using System.Text.Json.Serialization;
using System.Text.RegularExpressions;

namespace Tesmira.LocalServers;

/// <summary>The calls of the item creator, a tool for developers.</summary>
internal sealed partial class CreatorRoutes(CreatorItems items, Uploads uploads) : IFeature
{
    /// <summary>
    /// Looks.AllColors also ends at 10, so keep the two in step.
    /// </summary>
    private const int MaxColors = 10;
    private const int MaxTextLength = 100;
    private const string IconFolder = "parts_set_thumbnail";

    /// <summary>
    /// Ends with \z because $ would also accept a line break after the last digit.
    /// </summary>
    [GeneratedRegex(@"^#[0-9a-fA-F]{6}\z")]
    private static partial Regex HexColor { get; }

    public void Map(Routes routes)
    {
        var creator = routes.Gateway.MapGroup("v2/avatar/creator").DebugOnly();
        creator.MapGet("base/all_list", ListBases);
        creator.MapCall<ItemRequest>("item/create", Create);
        creator.MapCall<ItemRequest>("item/update", Update);
        creator.MapCall<Icons>("item/thumbnail/upload/start", StartUpload);
        creator.MapCall<Icons>("item/thumbnail/upload/end", EndUpload);
        // Takes routes itself and not the creator group, so the icons are served outside that
        // group.
        uploads.Serve(routes, IconFolder);
    }

    private IResult ListBases() => Gateway.Answer(new Api.AvatarCreatorBaseAllListResponse { CreatorBases = { items.Bases } });

    private IResult Create(User maker, ItemRequest request) =>
        Gateway.Answer(
            new Api.AvatarCreatorItemCreateResponse { Creator = items.Create(maker, request.Item.BaseId, item => Describe(item, request)) }
        );

    private IResult Update(User maker, ItemRequest request) =>
        Gateway.Answer(new Api.AvatarCreatorItemUpdateResponse { Creator = items.Change(maker, request.Item.Id, item => Describe(item, request)) });

    /// <summary>
    /// Of comes first, so nothing is signed for an item that the user has not made.
    /// </summary>
    private IResult StartUpload(User maker, Icons icons) =>
        Gateway.Answer(
            new Api.AvatarCreatorItemThumbnailUploadStartResponse
            {
                UploadUrls = { IconsOf(items.Of(maker, icons.Id), icons.Count).Select(icon => uploads.Sign(maker.Id, icon)) },
            }
        );

    private IResult EndUpload(User maker, Icons icons)
    {
        // The check runs inside Change, so a missing icon throws before the item is saved and the
        // old thumbnail name stays.
        var item = items.Change(
            maker,
            icons.Id,
            item =>
                item.Thumbnail = IconsOf(item, icons.Count).All(uploads.Has)
                    ? ThumbnailOf(item)
                    : throw new RefusedException(ErrorCode.PictureRefused, "Not all icons have come.")
        );
        return Gateway.Answer(new Api.AvatarCreatorItemThumbnailUploadEndResponse { Creator = item });
    }

    /// <summary>
    /// The name without folder or ending. For item 900000 and a count of 3, IconsOf gives
    /// creator900000.png, creator900000_0001.png and creator900000_0002.png in the icon folder.
    /// </summary>
    private static string ThumbnailOf(Api.Creator item) => $"creator{item.Id}";

    /// <summary>The paths of the icons: the item's own first, then one for each colour.</summary>
    private static IEnumerable<string> IconsOf(Api.Creator item, int count) =>
        count is >= 1 and <= MaxColors + 1
            ? Enumerable.Range(0, count).Select(color => $"{IconFolder}/{ThumbnailOf(item)}{(color == 0 ? "" : $"_{color:0000}")}.png")
            : throw new RefusedException(ErrorCode.NotUnderstood, $"An item has 1 to {MaxColors + 1} icons.");

    /// <summary>
    /// Checks the request and copies it into the item, for new and existing items alike. It may
    /// throw halfway through the parameters; that does no harm, since the item is a private copy
    /// until it is saved.
    /// </summary>
    private static void Describe(Api.Creator item, ItemRequest request)
    {
        var (fields, parameters) = request;
        // The spelling of the type matters: Looks.IsFree compares a creator item's type with
        // exactly "Free".
        if (fields.Type is not ("Free" or "Reward" or "Purchased" or "Unavailable") || fields.Name.Length > MaxTextLength)
            throw new RefusedException(ErrorCode.NotUnderstood, $"An item needs a known type, and a name of at most {MaxTextLength} characters.");
        if (fields.Colors.Count > MaxColors || !fields.Colors.All(HexColor.IsMatch))
            throw new RefusedException(ErrorCode.NotUnderstood, $"An item has at most {MaxColors} colours, each as #RRGGBB.");
        item.ExternalUse = fields.ExternalUse;
        item.Type = fields.Type;
        item.InternalName = fields.Name;
        item.ClosetColors.Clear();
        // Add appends, hence the Clear before it. The default grey gives an item without colours
        // one entry, so that its maker gets colour 1 and thereby owns it.
        item.ClosetColors.Add(fields.Colors.DefaultIfEmpty("#4C4C4C"));
        foreach (var (type, values) in parameters ?? [])
        {
            // Only parameters that the item took over from its base can be set. Those that the
            // request leaves out keep their values.
            var known = item.VariantParams.FirstOrDefault(parameter => parameter.Type == type);
            if (known is null || values.Count > MaxColors || values.Any(value => value.Length > MaxTextLength))
                throw new RefusedException(ErrorCode.NotUnderstood, "The item cannot take this parameter.");
            known.Values.Clear();
            known.Values.Add(values);
        }
    }

    private sealed record ItemRequest(
        [property: JsonPropertyName("creatorAvatar")] ItemFields Item,
        [property: JsonPropertyName("creatorAvatarVariantParams")] IReadOnlyList<Parameter>? Parameters = null
    );

    /// <summary>
    /// Create reads BaseId and Update reads Id; the one that a call does not need may be missing
    /// and is then 0. The JSON name of Id ends in "ID" here but in "Id" in Icons.
    /// </summary>
    private sealed record ItemFields(
        [property: JsonPropertyName("externalUse")] bool ExternalUse,
        string Type,
        [property: JsonPropertyName("internalName")] string Name,
        [property: JsonPropertyName("closetColors")] IReadOnlyList<string> Colors,
        [property: JsonPropertyName("creatorAvatarBaseId")] int BaseId = 0,
        [property: JsonPropertyName("creatorAvatarID")] int Id = 0
    );

    private sealed record Parameter(string Type, IReadOnlyList<string> Values);

    private sealed record Icons([property: JsonPropertyName("creatorAvatarId")] int Id, int Count);
}
