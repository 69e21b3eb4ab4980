namespace Tesmira.LocalServers;

/// <summary>The forms with their sections, and the post codes: the tables "forms", "form-sections" and "post-codes".</summary>
internal sealed class FormCatalogue(ServerOptions options)
{
    private readonly Section[] _sections = MasterTable.Read<Section>(options, "form-sections");
    private readonly Address[] _addresses = MasterTable.Read<Address>(options, "post-codes");

    public IReadOnlyList<Form> Forms { get; } = MasterTable.Read<Form>(options, "forms");

    public IEnumerable<Section> SectionsOf(Form form) => _sections.Where(section => section.Form == form.Id);

    /// <summary>A post code of seven digits, typed in full or half width, in the form "100-0001"; null for any other text.</summary>
    public static string? NormalPostCode(string typed)
    {
        var narrow = string.Concat(
            typed.Select(character =>
                character switch
                {
                    >= '０' and <= '９' => (char)(character - '０' + '0'),
                    '－' or '−' or 'ー' => '-',
                    _ => character,
                }
            )
        );
        var digits = narrow is [_, _, _, '-', ..] ? narrow.Remove(3, 1) : narrow;
        return digits.Length == 7 && digits.All(char.IsAsciiDigit) ? digits.Insert(3, "-") : null;
    }

    public Address? FindAddress(string postCode) => _addresses.FirstOrDefault(address => address.Code == NormalPostCode(postCode));

    // Every text is "English|Japanese".

    /// <param name="Days">For how long it is open, from the day on which the servers first offered forms.</param>
    internal sealed record Form(int Id, string Title, int Days, bool Restricts, string Caption = "");

    /// <param name="Choices">Separated by ";". Their ids count from 1.</param>
    internal sealed record Section(
        int Id,
        int Form,
        string Type,
        bool Required,
        string Title,
        string Caption = "",
        string Placeholder = "",
        string Choices = "",
        string Image = ""
    )
    {
        public Api.FormSectionType Kind => Enum.Parse<Api.FormSectionType>(Type);

        /// <summary>Post codes and avatars are always required, since the program submits no form without them.</summary>
        public bool IsRequired => Required || Kind is Api.FormSectionType.PostCode or Api.FormSectionType.AvatarUpload;

        public string[] ChoiceList => Choices.Split(';', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
    }

    internal sealed record Address(string Code, string Prefecture, string Town = "", string Street = "");
}
