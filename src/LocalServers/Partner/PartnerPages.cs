namespace Tesmira.LocalServers;

/// <summary>The web pages of the partner platform.</summary>
internal static class PartnerPages
{
    /// <param name="token">Null for a visitor who did not come from the program.</param>
    public static IResult Help(string? token) =>
        Page(
            "Take your avatar with you",
            $"""
            {(
                token is null
                    ? "<p>Open this page with <b>How it works</b> in Tesmira, and your token will stand here.</p>"
                    : $"<p>Your access token:</p><code>{token}</code>"
            )}
            <ol>
              <li>Copy the token, and keep it to yourself.
              <li>Paste it into the field in Tesmira and choose <b>Upload</b>.
              <li>Your avatar is checked and put into your folder <b>exports</b>, as a VRM file with its picture.
            </ol>
            <p>Some items may not be used outside of Tesmira. Take them off in the closet before you export.</p>
            <div lang="ja">
              <h1>アバター連携のしかた</h1>
              <ol>
                <li>{(token is null ? "Tesmira の「連携のしかた」からこのページを開くと、トークンが表示されます。" : "上のトークンをコピーします。ほかの人には見せないでください。")}
                <li>Tesmira の入力欄に貼り付けて「アップロード」を押します。
                <li>確認のあと、VRMファイルと画像が <b>exports</b> フォルダに入ります。
              </ol>
              <p>Tesmira の外では使えないアイテムもあります。書き出す前にクローゼットではずしてください。</p>
            </div>
            """
        );

    public static IResult App() =>
        Page(
            "Where your avatar can go",
            """
            <p>This partner runs on your own machine, so there is nothing to install.</p>
            <p>What you upload arrives in your folder <b>exports</b> as a VRM 0.x file. Any program that opens VRM avatars can wear it:
            virtual worlds, face trackers and 3D editors.</p>
            <div lang="ja">
              <h1>アバターの行き先</h1>
              <p>連携先はこのパソコンの中で動いているので、インストールは不要です。</p>
              <p>アップロードしたアバターは、VRM 0.x 形式で <b>exports</b> フォルダに入ります。VRMに対応したアプリならどれでも使えます。</p>
            </div>
            """
        );

    private static IResult Page(string title, string body) =>
        Results.Content(
            $$"""
            <!doctype html>
            <html lang="en">
            <meta charset="utf-8">
            <meta name="viewport" content="width=device-width">
            <title>{{title}}</title>
            <style>
              body { max-width: 32em; margin: 3em auto; padding: 0 1em; font: 17px/1.6 system-ui, sans-serif; color: #14264a }
              code { display: block; padding: .8em; border-radius: 14px; background: #eef2f8; font-size: 1.3em; text-align: center; user-select: all }
            </style>
            <h1>{{title}}</h1>
            {{body}}
            </html>
            """,
            "text/html; charset=utf-8"
        );
}
