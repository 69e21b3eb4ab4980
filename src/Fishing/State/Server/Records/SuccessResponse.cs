namespace Tesmira.Fishing;

/// <summary>A reply that may refuse without being an error.</summary>
public class SuccessResponse : IResponse
{
    public bool Success { get; set; }
}
