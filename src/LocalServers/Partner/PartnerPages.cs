/*
 * Builds the platform's HTML pages, all from the one frame in Page. Help and App differ only in
 * the body they pass to it, and the wording comes through Text in the language nearest to the
 * requested one. No state is kept between calls.
 */
using System.Net;

namespace Tesmira.LocalServers;

/// <summary>The web pages of the partner platform.</summary>
internal sealed class PartnerPages(Texts texts)
{
    /// <param name="token">Null for a visitor who did not come from the program.</param>
    public IResult Help(string language, string? token) =>
        Page(
            language,
            token is null
                ? $"<p>{Text(language, "exporter_help_reopen")}</p>"
                : $"""
                <ol>
                  <li>{Text(language, "exporter_help_token")}<code>{token}</code>
                  <li>{Text(language, "exporter_help_upload")}
                </ol>
                """
        );

    /// <summary>
    /// With no body, the heading and the hint about the file remain.
    /// </summary>
    public IResult App(string language) => Page(language, "");

    /// <summary>
    /// The body is inserted as it is, because it contains markup. In this raw string only double
    /// braces insert a value, so the single ones of the CSS stay as they are.
    /// </summary>
    private IResult Page(string language, string body) =>
        Results.Content(
            $$"""
            <!doctype html>
            <html lang="{{texts.NearestTo(language)}}">
            <meta charset="utf-8">
            <meta name="viewport" content="width=device-width">
            <title>{{Text(language, "exporter_avatar_cooperation_cluster")}}</title>
            <style>
              body { max-width: 32em; margin: 3em auto; padding: 0 1em; font: 17px/1.6 system-ui, sans-serif; color: #14264a }
              code { display: block; padding: .8em; border-radius: 14px; background: #eef2f8; font-size: 1.3em; text-align: center; user-select: all }
            </style>
            <h1>{{Text(language, "exporter_avatar_cooperation_cluster")}}</h1>
            {{body}}
            <p>{{Text(language, "exporter_help_file")}}</p>
            </html>
            """,
            "text/html; charset=utf-8"
        );

    /// <summary>
    /// Encoded here, so that characters such as &lt; in a translation show up as text.
    /// </summary>
    private string Text(string language, string key) => WebUtility.HtmlEncode(texts.For(texts.NearestTo(language), key));
}
