/*
 * Holds the reply of a postcode search, whose list of addresses starts empty but is nullable, so
 * an explicit null can still replace it.
 */
namespace Tesmira.Fishing;

public sealed class PostCodeSearchResponse : IResponse
{
    public string? Message { get; set; }
    public List<PostCodeResponse>? Results { get; set; } = [];
    public int Status { get; set; }
}

public sealed class PostCodeResponse
{
    public string? Address1 { get; set; }
    public string? Address2 { get; set; }
    public string? Address3 { get; set; }
    public string? Kana1 { get; set; }
    public string? Kana2 { get; set; }
    public string? Kana3 { get; set; }
    public string? Prefcode { get; set; }
    public string? Zipcode { get; set; }
}
