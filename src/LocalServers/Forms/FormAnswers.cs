/*
 * Checks and stores one set of answers for each user and form, and works out when forms close.
 * Submit finds the open form, walks the sections of the catalogue, and stores a fresh message
 * built from the answers that fit. Closing times count from a start that is written to the
 * database once and then held in memory.
 */
using Google.Protobuf;
using Answer = Tesmira.Tesmira.Api.FormSubmissionSubmitRequest.Types.SubmissionSection;

namespace Tesmira.LocalServers;

/// <summary>What each user has answered, and when the forms close.</summary>
[Schema(
    "forms-1",
    """
        CREATE TABLE form_answers (user TEXT NOT NULL REFERENCES users (id), form INTEGER NOT NULL, answers BLOB NOT NULL, PRIMARY KEY (user, form)) STRICT;
        CREATE TABLE form_calendar (id INTEGER PRIMARY KEY, began INTEGER NOT NULL) STRICT
        """
)]
internal sealed class FormAnswers(Database database, FormCatalogue catalogue, FormPictures pictures, TimeProvider time)
{
    private const int MaxTextLength = 4000;
    /// <summary>
    /// Null until EndOf first needs it. The stored start does not change afterwards, so one read is
    /// enough.
    /// </summary>
    private DateTimeOffset? _calendarStart;

    public DateTimeOffset EndOf(FormCatalogue.Form form)
    {
        _calendarStart ??= ReadCalendarStart();
        return _calendarStart.Value.AddDays(form.Days);
    }

    /// <summary>
    /// The closing instant itself already counts as closed.
    /// </summary>
    public bool IsExpired(FormCatalogue.Form form) => EndOf(form) <= time.GetUtcNow();

    public FormCatalogue.Form FindOpen(User user, long id) =>
        catalogue.Forms.FirstOrDefault(form => form.Id == id) is not { } form
            ? throw new RefusedException(ErrorCode.NotFound, "There is no such form.")
        : IsExpired(form) ? throw new RefusedException(ErrorCode.FormRefused, "This form is closed.", "form_submission__notice_expired")
        : form;

    /// <summary>Null when the user has not submitted the form.</summary>
    public IReadOnlyList<Answer>? Of(User user, FormCatalogue.Form form) =>
        database
            .Read(connection =>
                connection.Select(
                    "SELECT answers FROM form_answers WHERE user = ?1 AND form = ?2",
                    row => Api.FormSubmissionSubmitRequest.Parser.ParseFrom(row.GetFieldValue<byte[]>(0)),
                    user.Id,
                    form.Id
                )
            )
            .FirstOrDefault()
            ?.SubmissionSectionList;

    /// <summary>Replaces the user's answers, or refuses all of them.</summary>
    public void Submit(User user, Api.FormSubmissionSubmitRequest request)
    {
        // Throws for an unknown or closed form before anything is read from the answers.
        var form = FindOpen(user, request.FormId);
        var submission = new Api.FormSubmissionSubmitRequest { FormId = form.Id };
        foreach (var section in catalogue.SectionsOf(form))
        {
            // The loop follows the catalogue, so answers to sections that the form lacks are
            // dropped, and the first of several answers to one section wins. A missing answer
            // becomes an empty one of the right kind, which leaves it to Fits to refuse it where
            // the section is required.
            var answer =
                request.SubmissionSectionList.FirstOrDefault(answer => answer.SectionId == section.Id)
                ?? new() { SectionId = section.Id, Type = section.Kind };
            // Must come before Fits, which looks pictures up by key and would not find a whole
            // URL.
            answer.ImageUrl = FormPictures.KeyOf(answer.ImageUrl);
            // One bad answer throws before the write below, so the earlier submission survives
            // whole.
            if (answer.Type != section.Kind || answer.Text.Length > MaxTextLength || !Fits(user, section, answer))
                throw new RefusedException(
                    ErrorCode.FormRefused,
                    "An answer does not fit its section.",
                    "form_submission__alert__check_the_information"
                );
            submission.SubmissionSectionList.Add(answer);
        }
        database.Write(connection =>
            connection.Execute("INSERT OR REPLACE INTO form_answers VALUES (?1, ?2, ?3)", user.Id, form.Id, submission.ToByteArray())
        );
    }

    /// <summary>
    /// Choice ids count from 1, and 0 means that nothing is chosen: with three choices a required
    /// section takes 1 to 3, an optional one 0 to 3. Pictures must belong to this user and this
    /// very section.
    /// </summary>
    private bool Fits(User user, FormCatalogue.Section section, Answer answer) =>
        section.Kind switch
        {
            Api.FormSectionType.Selective => answer.SelectedId >= (section.IsRequired ? 1 : 0) && answer.SelectedId <= section.ChoiceList.Length,
            Api.FormSectionType.ImageUpload => answer.ImageUrl == "" ? !section.IsRequired : pictures.Has(user, section.Id, answer.ImageUrl),
            Api.FormSectionType.AvatarUpload => answer.Avatar != null && pictures.Has(user, section.Id, answer.ImageUrl),
            Api.FormSectionType.PostCode => FormCatalogue.NormalPostCode(answer.Text) != null,
            _ => !section.IsRequired || !string.IsNullOrWhiteSpace(answer.Text),
        };

    /// <summary>
    /// Only the first call ever inserts the row; later ones are ignored because id 1 exists. A
    /// first call at 10:40 stores 10:00, and after a restart the same 10:00 is read again.
    /// </summary>
    private DateTimeOffset ReadCalendarStart() =>
        database.Write(connection =>
        {
            // Rounded down, so that forms close on the full hour.
            connection.Execute("INSERT OR IGNORE INTO form_calendar VALUES (1, ?1)", time.GetUtcNow().ToUnixTimeSeconds() / 3600 * 3600);
            return connection.Select("SELECT began FROM form_calendar", row => DateTimeOffset.FromUnixTimeSeconds(row.GetInt64(0)))[0];
        });
}
